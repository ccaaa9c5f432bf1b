#include "derivuz/kyt_sdk/base/bounded_text.h"

#include <algorithm>
#include <cstring>
#include <string>

#include "commlib/qollib/text/hex_text.h"

namespace kyt_sdk_impl {

int32_t kyt_sdk_bounded_copy(const void* bytes, uint32_t length, char* text, uint32_t* text_length,
                             uint32_t size) {
  if (!bytes || !text || size == 0) return -1;
  const uint32_t copied = std::min(length, size - 1);
  memcpy(text, bytes, copied);
  text[copied] = '\0';
  *text_length = static_cast<uint32_t>(strlen(text));
  return 0;
}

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
