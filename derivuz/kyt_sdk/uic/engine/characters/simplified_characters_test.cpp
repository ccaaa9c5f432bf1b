#include "derivuz/kyt_sdk/uic/engine/characters/simplified_characters.h"

#include <gtest/gtest.h>

namespace {

using kyt_sdk_impl::simplified;

TEST(SimplifiedCharacters, HaveNoSimplerForm) {
  EXPECT_EQ(simplified(u'\u4e82'), u'\u4e71');
  EXPECT_EQ(simplified(u'\u4e79'), u'\u5e72') << "by way of U+4E7E";
  for (char16_t unit = kyt_sdk_impl::kFirstChinese; unit <= kyt_sdk_impl::kLastChinese; ++unit)
    EXPECT_EQ(simplified(simplified(unit)), simplified(unit)) << std::hex << uint32_t{unit};
}

}  // namespace
