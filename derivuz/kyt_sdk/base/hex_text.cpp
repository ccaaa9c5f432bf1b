#include "derivuz/kyt_sdk/base/hex_text.h"

#include <string>

#include "commlib/qollib/hex_text.h"

namespace kyt_sdk_impl {

uint16_t kyt_sdk_byte_to_hex(uint8_t byte, bool upper) {
  const std::string digits = QOL_LIB::hex_text(&byte, 1, upper);
  return digits[0] | digits[1] << 8;
}

int32_t kyt_sdk_bin_to_hex(const void* data, size_t length, char* text, size_t size, bool upper) {
  if (size == 0 || (size - 1) / 2 < length) return -1;
  const std::string digits = QOL_LIB::hex_text(data, length, upper);
  text[digits.copy(text, size - 1)] = '\0';
  return 0;
}

}  // namespace kyt_sdk_impl
