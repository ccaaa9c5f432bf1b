#include "derivuz/kyt_sdk/base/hex_text.h"

#include <gtest/gtest.h>

namespace kyt_sdk_impl {
namespace {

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
