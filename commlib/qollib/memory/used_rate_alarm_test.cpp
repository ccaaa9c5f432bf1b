#include "commlib/qollib/memory/used_rate_alarm.h"

#include <gtest/gtest.h>

#include "testing/hand_moved_clock.h"

namespace {

// An alarm that went off leaves nothing due for a minute.
bool goes_off(uint64_t used, uint64_t nodes) {
  QOL_LIB::UsedRateAlarm alarm;
  alarm.check(used, nodes);
  return !alarm.is_due();
}

TEST(UsedRateAlarm, GoesOffFromSixtyPerCentOn) {
  EXPECT_FALSE(goes_off(31, 53));
  EXPECT_TRUE(goes_off(32, 53));
  EXPECT_FALSE(goes_off(925, 1543));
  EXPECT_TRUE(goes_off(926, 1543));
}

TEST(UsedRateAlarm, GoesOffOnceAMinute) {
  HandMovedClock clock;
  for (const int32_t start : {1797037393, INT32_MIN}) {  // in 2026, and after 2038
    clock.set_wall(std::chrono::seconds(start));
    QOL_LIB::UsedRateAlarm alarm;
    EXPECT_TRUE(alarm.is_due()) << start;
    clock.advance(std::chrono::seconds(60));
    EXPECT_FALSE(alarm.is_due());
    clock.advance(std::chrono::seconds(1));
    EXPECT_TRUE(alarm.is_due()) << start;
  }
}

}  // namespace
