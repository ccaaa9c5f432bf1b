/*
 * Checks leading zeros, both cases of letters, and that a null pointer with length 0 gives an
 * empty text.
 */
#include "commlib/qollib/text/hex_text.h"

#include <gtest/gtest.h>

namespace {

TEST(HexText, HasTwoDigitsForEachByte) {
  constexpr unsigned char kBytes[] = {0x00, 0x0F, 0xAB};
  EXPECT_EQ(QOL_LIB::hex_text(kBytes, 3), "000fab");
  EXPECT_EQ(QOL_LIB::hex_text(kBytes, 3, /*upper=*/true), "000FAB");
  EXPECT_EQ(QOL_LIB::hex_text(nullptr, 0), "");
}

}  // namespace
