// Integers to decimal text and back.
#pragma once

#include <cstdint>

namespace QOL_LIB {

// Each writes the number and a NUL, and returns the length without the NUL; -1, with nothing
// written, when `size` bytes don't hold both.
int32_t uint64_to_str(uint64_t value, char* buffer, uint32_t size);
int32_t uint32_to_str(uint32_t value, char* buffer, uint32_t size);
int32_t int64_to_str(int64_t value, char* buffer, uint32_t size);
int32_t int32_to_str(int32_t value, char* buffer, uint32_t size);

uint32_t decimal_digits(uint64_t value);

// The number at the start of `text`, after white space and perhaps a '-'; 0 when there is
// none. A number of more than 32 bits keeps its lowest 32.
int32_t str_to_int(const char* text);

}  // namespace QOL_LIB
