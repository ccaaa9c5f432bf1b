// Bytes as hexadecimal text.
#pragma once

#include <cstddef>
#include <cstdint>

namespace kyt_sdk_impl {

// The two digits of a byte, the first one in the low byte of the result.
uint16_t kyt_sdk_byte_to_hex(uint8_t byte, bool upper = false);

// Two digits a byte, and a NUL. -1, with nothing written, when `size` holds less than that.
int32_t kyt_sdk_bin_to_hex(const void* data, size_t length, char* text, size_t size,
                           bool upper = false);

}  // namespace kyt_sdk_impl
