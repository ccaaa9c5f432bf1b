// Texts for places of a fixed size, made of bytes that somebody else gave.
#pragma once

#include <cstddef>
#include <cstdint>

namespace kyt_sdk_impl {

// The text is cut where it doesn't fit, and always ends with a NUL; `*text_length` is its
// length up to the first one. -1, with nothing written, without bytes or a place for them.
int32_t kyt_sdk_bounded_copy(const void* bytes, uint32_t length, char* text, uint32_t* text_length,
                             uint32_t size);

// The two hexadecimal digits of a byte, the first one in the low byte of the result.
uint16_t kyt_sdk_byte_to_hex(uint8_t byte, bool upper = false);

// Two digits a byte, and a NUL. -1, with nothing written, when `size` holds less than that.
int32_t kyt_sdk_bin_to_hex(const void* data, size_t length, char* text, size_t size,
                           bool upper = false);

}  // namespace kyt_sdk_impl
