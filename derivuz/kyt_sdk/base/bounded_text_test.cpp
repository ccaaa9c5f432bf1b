#include "derivuz/kyt_sdk/base/bounded_text.h"

#include <gtest/gtest.h>

namespace kyt_sdk_impl {
namespace {

TEST(BoundedText, EndsWithItsArrayAtTheLatest) {
  constexpr char kShort[] = {'a', '\0', 'c'};
  constexpr char kEndless[] = {'a', 'b', 'c'};
  EXPECT_EQ(text_in(kShort), "a");
  EXPECT_EQ(text_in(kEndless), "ab");
  EXPECT_EQ(text_in(kEndless, 1), "a");
  EXPECT_EQ(text_in(kEndless, 99), "ab");
}

}  // namespace
}  // namespace kyt_sdk_impl
