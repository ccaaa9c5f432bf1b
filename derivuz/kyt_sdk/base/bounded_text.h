// Texts for places of a fixed size, made of bytes that somebody else gave.
#pragma once

#include <algorithm>
#include <cstddef>
#include <cstdint>
#include <cstring>
#include <string_view>

namespace kyt_sdk_impl {

inline const char* or_empty(const char* text) { return text ? text : ""; }

// The text in the first `count` bytes of an array. It ends at a NUL but needs none: the array's
// last byte is taken for one.
template <class Byte, size_t size>
std::string_view text_in(const Byte (&array)[size], size_t count = size) {
  const char* const text = reinterpret_cast<const char*>(array);
  return {text, strnlen(text, std::min(count, size - 1))};
}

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
