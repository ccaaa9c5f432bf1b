/*
 * Checks the cached time and its text, the life of the process-wide instance, and reading while
 * another thread updates.
 */
#include "commlib/comm/time_cache.h"

#include <gtest/gtest.h>
#include <stdlib.h>

#include <string>
#include <thread>

#include "testing/hand_moved_clock.h"

namespace {

class TimeCache : public testing::Test {
 protected:
  TimeCache() {
    // The text is in local time, so the zone is fixed to make the expected strings hold on any
    // machine.
    setenv("TZ", "UTC", 1);
    tzset();
  }
};

TEST_F(TimeCache, TellsTheTimeOfTheLastUpdate) {
  Comm_Time_Cache cache;
  // The 5 microseconds must come back from current_time(), while the text stops at whole seconds.
  cache.update_time(QOL_Time_Value(1797066193, 5));
  EXPECT_EQ(cache.current_time(), QOL_Time_Value(1797066193, 5));
  EXPECT_STREQ(cache.current_text().data(), "2026-12-12 09:03:13");
  cache.update_time(QOL_Time_Value(1797066194));
  EXPECT_STREQ(cache.current_text().data(), "2026-12-12 09:03:14");
}

TEST_F(TimeCache, TheProcessHasOneUntilItIsDeleted) {
  HandMovedClock clock;
  Comm_Time_Cache::instance().update_time(QOL_Time_Value(5));
  EXPECT_EQ(Comm_Time_Cache::instance().current_time(), QOL_Time_Value(5));
  Comm_Time_Cache::delete_instance();
  EXPECT_EQ(Comm_Time_Cache::instance().current_time(), clock.wall())
      << "a new one reads the clock";
}

TEST_F(TimeCache, NeverShowsHalfATime) {
  Comm_Time_Cache cache;
  cache.update_time(QOL_Time_Value(0));
  const std::jthread timer([&] {
    // In each of these times, the hour, the minute and the second are equal, as in 01:01:01 and
    // 02:02:02. In a mixture of two times they would differ.
    for (int i = 0; i < 20000; ++i) cache.update_time(QOL_Time_Value(3661 * (i % 20)));
  });
  for (int i = 0; i < 20000; ++i) {
    // In "1970-01-01 02:02:02" the hour, minute and second begin at 11, 14 and 17. The largest
    // time, 19 * 3661 seconds, is 19:19:19, still within the day.
    const std::string text = cache.current_text().data();
    ASSERT_EQ(text.substr(11, 2), text.substr(14, 2)) << text;
    ASSERT_EQ(text.substr(11, 2), text.substr(17, 2)) << text;
  }
}

}  // namespace
