#include "derivuz/kyt_sdk/base/bounded_text.h"

#include <gtest/gtest.h>

#include <string>

namespace kyt_sdk_impl {
namespace {

TEST(BoundedText, FitsItsPlace) {
  struct Case {
    std::string bytes;
    std::string text;
  };
  for (const Case& c :
       {Case{"", ""}, Case{"abc", "abc"}, Case{"abcd", "abc"}, Case{std::string("a\0b", 3), "a"}}) {
    char text[] = "old!";  // only the first four bytes are the place
    uint32_t length = 99;
    EXPECT_EQ(kyt_sdk_bounded_copy(c.bytes.data(), c.bytes.size(), text, &length, 4), 0);
    EXPECT_EQ(text, c.text);
    EXPECT_EQ(length, c.text.size());
  }
  char text[] = "old";
  uint32_t length = 99;
  EXPECT_EQ(kyt_sdk_bounded_copy(nullptr, 3, text, &length, 4), -1);
  EXPECT_EQ(kyt_sdk_bounded_copy("abc", 3, text, &length, 0), -1);
  EXPECT_STREQ(text, "old");
}

TEST(HexText, WritesTwoDigitsAByteWhereTheyFit) {
  constexpr uint8_t kBytes[] = {0x00, 0x0F, 0xAB};
  char text[7];
  EXPECT_EQ(kyt_sdk_bin_to_hex(kBytes, 3, text, 7), 0);
  EXPECT_STREQ(text, "000fab");
  EXPECT_EQ(kyt_sdk_bin_to_hex(kBytes, 3, text, 7, true), 0);
  EXPECT_STREQ(text, "000FAB");
  EXPECT_EQ(kyt_sdk_bin_to_hex(kBytes, 3, text, 6), -1);
  EXPECT_STREQ(text, "000FAB");
}

}  // namespace
}  // namespace kyt_sdk_impl
