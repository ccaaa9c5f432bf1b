#include "derivuz/kyt_sdk/base/hex_text.h"

namespace kyt_sdk_impl {

uint16_t kyt_sdk_byte_to_hex(uint8_t byte, bool upper) {
  const char* const digits = upper ? "0123456789ABCDEF" : "0123456789abcdef";
  return digits[byte >> 4] | digits[byte & 15] << 8;
}

int32_t kyt_sdk_bin_to_hex(const void* data, size_t length, char* text, size_t size, bool upper) {
  if (size == 0 || (size - 1) / 2 < length) return -1;
  for (const auto* byte = static_cast<const uint8_t*>(data); length > 0; ++byte, --length) {
    const uint16_t digits = kyt_sdk_byte_to_hex(*byte, upper);
    *text++ = static_cast<char>(digits & 0xFF);
    *text++ = static_cast<char>(digits >> 8);
  }
  *text = '\0';
  return 0;
}

}  // namespace kyt_sdk_impl
