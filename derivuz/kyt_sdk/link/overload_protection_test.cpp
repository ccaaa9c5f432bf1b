/*
 * Checks the limits and the cleaning with a clock that the tests advance themselves, so windows
 * end at an exact microsecond; each test has its own object instead of the shared instance(), so
 * no counts carry over.
 */
#include "derivuz/kyt_sdk/link/overload_protection.h"

#include <gtest/gtest.h>

#include "testing/hand_moved_clock.h"

namespace kyt_sdk_impl {
namespace {

constexpr uint32_t kConfigured = 56000000;
constexpr uint32_t kOther = 1;
constexpr uint64_t kMostBytes = 10485760;  // 80 megabits

TEST(OverloadProtection, NoticesWhatGoesBeyondTheThresholdOfASecond) {
  HandMovedClock clock;
  KytSdkOverLoadProTect protection;
  protection.set_thred(kConfigured, 80);
  for (const uint32_t command : {kConfigured, kOther}) {
    EXPECT_FALSE(protection.stat_and_protect(command, kMostBytes, 1));
    EXPECT_TRUE(protection.stat_and_protect(command, 1, 1));
  }
  clock.advance(std::chrono::seconds(1));
  // At exactly one second the window still holds; it ends a microsecond later.
  EXPECT_TRUE(protection.protect(kOther, 1));
  clock.advance(std::chrono::microseconds(1));
  EXPECT_FALSE(protection.protect(kOther, 1));

  protection.set_thred(kOther, 1);
  EXPECT_TRUE(protection.stat_and_protect(kOther, kMostBytes / 80 + 1, 1));
}

TEST(OverloadProtection, ForgetsSilentCommandsButNotTheirThresholds) {
  HandMovedClock clock;
  KytSdkOverLoadProTect protection;
  protection.set_thred(kConfigured, 1);
  protection.stat(kOther, 1, 1000);
  clock.advance(std::chrono::seconds(301));
  protection.on_timer();
  protection.stat(kOther, kMostBytes, 1000);
  EXPECT_FALSE(protection.protect(kOther, 1)) << "the first byte is forgotten";
  // These bytes just fit the default limit, so this is true only if the setting of 1 megabit has
  // survived.
  EXPECT_TRUE(protection.stat_and_protect(kConfigured, kMostBytes, 1));
}

}  // namespace
}  // namespace kyt_sdk_impl
