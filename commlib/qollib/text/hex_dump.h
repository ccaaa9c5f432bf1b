// Print memory as text, for debugging.
#pragma once

#include <cstddef>
#include <cstdio>

namespace QOL_LIB {

// Prints one line with the address, the length, and all bytes as hexadecimal digits.
void hex_dump(FILE* stream, const void* data, size_t length);

// Prints lines of 60 bytes as hexadecimal digits, each followed by the same bytes as characters.
// Bytes up to the blank and above 249 appear as dots there.
void hex_dump_ascii(FILE* stream, const void* data, size_t length);

}  // namespace QOL_LIB
