/*
 * Converts integers to decimal text and back. The four writers share one template, which formats
 * into an array of its own and touches the caller's buffer only when the text and its NUL are
 * known to fit. The reader skips white space, takes one '-', and stops at the first character that
 * is no digit.
 */
#include "commlib/qollib/text/decimal.h"

#include <charconv>
#include <cstring>
#include <iterator>

#include "commlib/qollib/text/text.h"

namespace QOL_LIB {
namespace {

template <typename Integer>
int32_t to_str(Integer value, char* buffer, uint32_t size) {
  char digits[20];  // enough for -9223372036854775808 and 18446744073709551615
  const auto length =
      static_cast<uint32_t>(std::to_chars(digits, std::end(digits), value).ptr - digits);
  // The NUL needs a byte, too, so a size equal to the length is refused: 100 needs 4 bytes.
  if (size <= length) return -1;
  memcpy(buffer, digits, length);
  buffer[length] = '\0';
  return static_cast<int32_t>(length);
}

}  // namespace

int32_t uint64_to_str(uint64_t value, char* buffer, uint32_t size) {
  return to_str(value, buffer, size);
}
int32_t uint32_to_str(uint32_t value, char* buffer, uint32_t size) {
  return to_str(value, buffer, size);
}
int32_t int64_to_str(int64_t value, char* buffer, uint32_t size) {
  return to_str(value, buffer, size);
}
int32_t int32_to_str(int32_t value, char* buffer, uint32_t size) {
  return to_str(value, buffer, size);
}

// The count starts at 1, so 0 has one digit. 100 is divided twice, to 10 and to 1, which gives 3.
uint32_t decimal_digits(uint64_t value) {
  uint32_t digits = 1;
  for (; value >= 10; value /= 10) ++digits;
  return digits;
}

int32_t str_to_int(const char* text) {
  text = skip_space(text);
  const bool is_negative = *text == '-';
  if (is_negative) ++text;
  uint32_t value = 0;  // unsigned, so that a number that is too long may overflow
  for (; *text >= '0' && *text <= '9'; ++text) value = value * 10 + (*text - '0');
  // Negating the unsigned value also works for the lowest number: for "-2147483648", 0 -
  // 2147483648 has just the bits of that int32_t.
  return static_cast<int32_t>(is_negative ? 0 - value : value);
}

}  // namespace QOL_LIB
