/*
 * Checks the two conditions of an alarm: the share of nodes in use, and the time since the last
 * alarm.
 */
#include "commlib/qollib/memory/used_rate_alarm.h"

#include <gtest/gtest.h>

#include "testing/hand_moved_clock.h"

namespace {

// After an alarm, no other one can begin for a minute.
bool raises_alarm(uint64_t used, uint64_t nodes) {
  QOL_LIB::UsedRateAlarm alarm;
  alarm.check(used, nodes);
  return !alarm.begin_alarm();
}

TEST(UsedRateAlarm, IsRaisedFromSixtyPerCentOn) {
  // With 53 nodes the limit is 53 * 600 = 31800: 31 * 1000 misses it, and 32 * 1000 reaches it.
  EXPECT_FALSE(raises_alarm(31, 53));
  EXPECT_TRUE(raises_alarm(32, 53));
  EXPECT_FALSE(raises_alarm(925, 1543));
  EXPECT_TRUE(raises_alarm(926, 1543));
}

TEST(UsedRateAlarm, IsRaisedOnceAMinute) {
  HandMovedClock clock;
  for (const int32_t start : {1797037393, INT32_MIN}) {  // in 2026, and after 2038
    clock.set_wall(std::chrono::seconds(start));
    QOL_LIB::UsedRateAlarm alarm;
    EXPECT_TRUE(alarm.begin_alarm()) << start;
    // Exactly 60 seconds still count as within the minute, but 61 don't.
    clock.advance(std::chrono::seconds(60));
    EXPECT_FALSE(alarm.begin_alarm());
    clock.advance(std::chrono::seconds(1));
    EXPECT_TRUE(alarm.begin_alarm()) << start;
  }
}

}  // namespace
