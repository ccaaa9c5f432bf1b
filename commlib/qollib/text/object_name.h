// Make names for objects that several processes share, such as mutexes.
#pragma once

#include <cstddef>

namespace QOL_LIB {

// Writes "PROCESS.POINTER", with the id of this process. Both functions write at most `size` bytes,
// including a NUL, and return the buffer.
char* pointer_object_name(const void* pointer, char* buffer, size_t size);

// Writes "NAME.PROCESS.COUNT". Each call in a process gives another name.
char* unique_object_name(const char* name, char* buffer, size_t size);

}  // namespace QOL_LIB
