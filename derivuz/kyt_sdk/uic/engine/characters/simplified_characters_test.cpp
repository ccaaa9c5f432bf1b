#include "derivuz/kyt_sdk/uic/engine/characters/simplified_characters.h"

#include <gtest/gtest.h>

#include <utility>

namespace {

TEST(SimplifiedCharacters, StandForTraditionalOnes) {
  const std::pair<char16_t, char16_t> kRows[] = {
      {u'\u4e82', u'\u4e71'},
      {u'\u4e9e', u'\u4e9a'},
      {u'\u4e2d', u'\u4e2d'},  // no traditional character
      // U+4E7E has a simpler form, too. But a vocabulary has its words as they are written. So if
      // the table led to that form, a word with U+4E7E would not be found in texts with these two:
      {u'\u4e79', u'\u4e7e'},
      {u'\u4e81', u'\u4e7e'},
  };
  for (const auto& [traditional, simplified] : kRows)
    EXPECT_EQ(kyt_sdk_impl::simplified(traditional), simplified) << std::hex << int{traditional};
}

}  // namespace
