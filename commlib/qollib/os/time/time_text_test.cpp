#include "commlib/qollib/os/time/time_text.h"

#include <errno.h>
#include <gtest/gtest.h>
#include <stdlib.h>

#include <string>

namespace {

using namespace QOL_OS;

// These tests run in a time zone that is 5 hours and 30 minutes ahead of UTC.
class TimeText : public testing::Test {
 protected:
  TimeText() { set_zone("IST-5:30"); }
  ~TimeText() override { set_zone(nullptr); }

  static void set_zone(const char* zone) {
    zone ? setenv("TZ", zone, 1) : unsetenv("TZ");
    tzset();
  }
};

constexpr QOL_Time_Value kLeapDay(1709211909, 42);  // 2024-02-29 13:05:09 UTC

TEST_F(TimeText, FollowsTheFlags) {
  const struct {
    uint32_t flags;
    size_t needed;
    const char* text;
  } kCases[] = {
      {0x112, 11, "2024-02-29"},
      {0x212, 20, "2024-02-29 13:05:09"},
      {0x412, 27, "2024-02-29 13:05:09.000042"},
      {0x122, 25, "Thu Feb 29 2024"},
      {0x222, 25, "Thu Feb 29 2024 13:05:09"},
      {0x422, 32, "Thu Feb 29 2024 13:05:09.000042"},
      {0x211, 20, "2024-02-29 18:35:09"},         // local
      {0x733, 27, "2024-02-29 18:35:09.000042"},  // the first of each group counts
  };
  for (const auto& row : kCases) {
    char buffer[40];
    EXPECT_EQ(kLeapDay.to_text(buffer, row.needed, row.flags), buffer) << row.text;
    EXPECT_STREQ(buffer, row.text);
    EXPECT_EQ(kLeapDay.to_text(buffer, row.needed - 1, row.flags), nullptr) << row.text;
  }
}

TEST_F(TimeText, NeedsAFlagOfEachGroup) {
  for (const uint32_t flags : {0x410, 0x401, 0x11}) {
    char buffer[40];
    errno = 0;
    EXPECT_EQ(time_to_text(kLeapDay, buffer, sizeof(buffer), flags), nullptr) << flags;
    EXPECT_EQ(errno, 22) << flags;
  }
}

TEST_F(TimeText, StampsLogLines) {
  char buffer[40];
  EXPECT_STREQ(timestamp_text(kLeapDay, buffer, sizeof(buffer)), "2024-02-29 18:35:09.000042");
  EXPECT_STREQ(timestamp_text(kLeapDay + QOL_Time_Value(0, 7), buffer, sizeof(buffer)),
               "2024-02-29 18:35:09.000049");
  EXPECT_STREQ(timestamp_text(kLeapDay + QOL_Time_Value(1), buffer, 20), "2024-02-29 18:35:10");
  EXPECT_STREQ(time_to_iso_text(kLeapDay, buffer, sizeof(buffer)), "2024-02-29T13:05:09.000042Z");
}

TEST_F(TimeText, DaysEndAtLocalMidnight) {
  constexpr time_t kMidnight = 1709231400;  // 2024-02-29 18:30:00 UTC
  EXPECT_EQ(timezone_offset(), 19800);
  EXPECT_FALSE(is_same_day(kMidnight - 1, kMidnight));
  EXPECT_TRUE(is_same_day(kMidnight, kMidnight + 86399));
}

}  // namespace
