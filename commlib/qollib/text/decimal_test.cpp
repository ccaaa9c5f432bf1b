/*
 * Checks the conversions at their limits: the longest numbers, buffers with exactly enough room or
 * one byte less, and texts with signs, blanks and too many digits.
 */
#include "commlib/qollib/text/decimal.h"

#include <gtest/gtest.h>

#include <limits>
#include <string>

namespace QOL_LIB {
namespace {

// Expects the right text in a buffer that just has room for it, and -1 if a byte is missing.
template <typename Integer>
void expect_text(int32_t (*to_str)(Integer, char*, uint32_t), Integer value) {
  const std::string text = std::to_string(value);
  const auto length = static_cast<uint32_t>(text.size());
  // The '#' in each byte shows whether a refused call has written anything.
  std::string buffer(length + 1, '#');
  EXPECT_EQ(to_str(value, buffer.data(), length), -1) << text;
  EXPECT_EQ(buffer, std::string(length + 1, '#'));
  EXPECT_EQ(to_str(value, buffer.data(), length + 1), static_cast<int32_t>(length));
  // c_str() is read up to the NUL that the function wrote, so this also fails if the NUL is
  // missing or misplaced.
  EXPECT_EQ(buffer.c_str(), text);
}

TEST(Decimal, WritesEveryNumberWhole) {
  // The casts turn ~0 into 4294967295 for 32 bits and into -1 for int64_t.
  for (const uint64_t value : {uint64_t{0}, uint64_t{99}, uint64_t{100}, ~uint64_t{0}}) {
    expect_text(uint64_to_str, value);
    expect_text(uint32_to_str, static_cast<uint32_t>(value));
    expect_text(int64_to_str, static_cast<int64_t>(value));
  }
  expect_text(int32_to_str, std::numeric_limits<int32_t>::min());
  expect_text(int64_to_str, std::numeric_limits<int64_t>::min());
}

TEST(Decimal, CountsDigits) {
  // The last round uses 10^19, which has 20 digits and is the largest power of ten in 64 bits. The
  // multiplication after it wraps, but the loop ends before that value is used.
  for (uint64_t power = 10, digits = 2; digits <= 20; power *= 10, ++digits) {
    EXPECT_EQ(decimal_digits(power - 1), digits - 1);
    EXPECT_EQ(decimal_digits(power), digits);
  }
  EXPECT_EQ(decimal_digits(0), 1u);
}

TEST(Decimal, ReadsTheNumberInFront) {
  // 4294967297 is 2^32 + 1, so 1 remains. A '+', or a blank after the '-', stops the reading
  // before the first digit.
  const struct {
    const char* text;
    int32_t value;
  } kCases[] = {
      {"  -42abc", -42}, {"7", 7},
      {"+5", 0},         {"", 0},
      {"- 5", 0},        {"-2147483648", std::numeric_limits<int32_t>::min()},
      {"4294967297", 1}, {"99999999999999999999", 1661992959},
  };
  for (const auto& row : kCases) EXPECT_EQ(str_to_int(row.text), row.value) << row.text;
}

}  // namespace
}  // namespace QOL_LIB
