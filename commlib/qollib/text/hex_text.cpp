/*
 * Turns each byte into two digits from a table, the high half first: 0xAB gives 10 and 11, so
 * "ab".
 */
#include "commlib/qollib/text/hex_text.h"

#include <cstdint>

namespace QOL_LIB {

std::string hex_text(const void* data, size_t length, bool upper) {
  const char* const digits = upper ? "0123456789ABCDEF" : "0123456789abcdef";
  const auto* bytes = static_cast<const uint8_t*>(data);
  std::string text(2 * length, '\0');
  // With a length of 0, data isn't read and may be null.
  for (size_t i = 0; i < length; ++i) {
    text[2 * i] = digits[bytes[i] >> 4];
    text[2 * i + 1] = digits[bytes[i] & 15];
  }
  return text;
}

}  // namespace QOL_LIB
