// Integers to decimal text and back.
#pragma once

#include <cstdint>

namespace QOL_LIB {

// Each writes the number and a NUL, and returns the length without the NUL. Returns -1, and writes
// nothing, if `size` bytes are too few.
int32_t uint64_to_str(uint64_t value, char* buffer, uint32_t size);
int32_t uint32_to_str(uint32_t value, char* buffer, uint32_t size);
int32_t int64_to_str(int64_t value, char* buffer, uint32_t size);
int32_t int32_to_str(int32_t value, char* buffer, uint32_t size);

uint32_t decimal_digits(uint64_t value);

// Returns the number at the start of `text`, or 0 if there is none. White space and a '-' may stand
// before the digits. If the number has more than 32 bits, the result is its lowest 32 bits.
int32_t str_to_int(const char* text);

}  // namespace QOL_LIB
