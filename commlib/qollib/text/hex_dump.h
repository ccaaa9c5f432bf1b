// Memory as text, for somebody who debugs.
#pragma once

#include <cstddef>
#include <cstdio>

namespace QOL_LIB {

// One line: the address, the length, and every byte in hexadecimal.
void hex_dump(FILE* stream, const void* data, size_t length);

// Lines of 60 bytes, each followed by the same bytes as characters.
void hex_dump_ascii(FILE* stream, const void* data, size_t length);

}  // namespace QOL_LIB
