// Names for objects that processes share, such as mutexes.
#pragma once

#include <cstddef>

namespace QOL_LIB {

// "PROCESS.POINTER". Both functions write at most `size` bytes, the NUL among them, and
// return the buffer.
char* pointer_object_name(const void* pointer, char* buffer, size_t size);

// "NAME.PROCESS.COUNT": no two calls in the process give the same.
char* unique_object_name(const char* name, char* buffer, size_t size);

}  // namespace QOL_LIB
