#include "commlib/ksb/runtime/text/text_dates.h"

#include <gtest/gtest.h>
#include <stdlib.h>

#include <cstring>
#include <memory>
#include <string>

#include "commlib/ksb/runtime/result.h"

namespace {

// Reads a date and time, and returns them as a text again, or the result that refused them.
std::string read_datetime(const char* text) {
  KsbDateTime value{};
  if (const int32_t result = ksb_text_to_datetime(&value, text)) return std::to_string(result);
  char again[32];
  EXPECT_EQ(ksb_datetime_to_text(again, sizeof(again), value), 0);
  return again;
}

TEST(DateText, TakesWhatTheCalendarHas) {
  const struct {
    const char* text;
    const char* expected;
  } kCases[] = {
      {"2024-02-29 07:05:00", "2024-02-29 07:05:00"},
      {"2024-2-5 7:5:0 and more", "2024-02-05 07:05:00"},
      {"5-01-01 100:00:59", "   5-01-01 100:00:59"},  // an hour may be a duration
      {"2023-02-29 00:00:00", "-15"},
      {"1900-02-29 00:00:00", "-15"},
      {"2000-02-29 00:00:00", "2000-02-29 00:00:00"},
      {"2024-04-31 00:00:00", "-15"},
      {"2024-13-01 00:00:00", "-15"},
      {"67560-01-01 00:00:00", "-15"},  // in 16 bits, this year would be 2024
      {"2024-01-01 00:60:00", "-15"},
      {"2024-01-01 00:256:00", "-15"},  // in 8 bits, this minute would be 0
      {"2024-01-01 1000:00:00", "-15"},
      {"2024-01-01", "-15"},
      {"99999999999999999999-01-01 00:00:00", "-15"},
  };
  for (const auto& [text, expected] : kCases) EXPECT_EQ(read_datetime(text), expected) << text;

  KsbDate date{};
  KsbTime time{};
  EXPECT_EQ(ksb_text_to_date(&date, "2024/01/01"), ksb::kNotADate);
  EXPECT_EQ(ksb_text_to_time(&time, "12"), ksb::kNotATime);
}

TEST(DateText, FitsItsBuffer) {
  const KsbDateTime value = {{2024, 2, 29}, {7, 5, 0}};
  const struct {
    size_t size;
    int32_t result;
  } kCases[] = {{0, ksb::kNoBuffer},    {10, ksb::kOutputFull}, {11, ksb::kNoBuffer},
                {12, ksb::kOutputFull}, {19, ksb::kOutputFull}, {20, 0}};
  for (const auto& [size, result] : kCases) {
    const auto buffer = std::make_unique<char[]>(size);  // exact, for the sanitisers
    EXPECT_EQ(ksb_datetime_to_text(buffer.get(), size, value), result) << size;
    EXPECT_TRUE(size == 0 || std::memchr(buffer.get(), '\0', size)) << "unterminated: " << size;
  }
}

TEST(DateText, ConvertsToSecondsAndBack) {
  const struct {
    const char* zone;
    KsbDateTime value, again;
  } kCases[] = {
      {"CET-1CEST,M3.5.0,M10.5.0/3", {{2024, 1, 15}, {12, 30, 45}}, {{2024, 1, 15}, {12, 30, 45}}},
      {"CET-1CEST,M3.5.0,M10.5.0/3", {{2024, 6, 15}, {12, 30, 45}}, {{2024, 6, 15}, {13, 30, 45}}},
      {"UTC", {{2024, 6, 15}, {12, 30, 45}}, {{2024, 6, 15}, {12, 30, 45}}},
  };
  time_t seconds = 0;
  KsbDateTime again{};
  for (const auto& c : kCases) {
    setenv("TZ", c.zone, 1);
    tzset();
    EXPECT_EQ(ksb_datetime_to_time(&seconds, c.value), 0);
    EXPECT_EQ(ksb_time_to_datetime(&again, seconds), 0);
    EXPECT_EQ(again, c.again) << c.zone;
  }
  EXPECT_EQ(ksb_datetime_to_time(&seconds, {{2024, 2, 30}, {}}), ksb::kNotADateTime);
  EXPECT_EQ(ksb_time_to_datetime(&again, time_t{1} << 40), ksb::kNotADateTime);
  EXPECT_EQ(ksb_time_to_datetime(&again, time_t{1} << 62), ksb::kNotACalendarTime);
}

TEST(DateText, ComparesTheGreaterUnitFirst) {
  EXPECT_EQ(ksb_compare_date({2024, 1, 2}, {2023, 12, 31}), 1);
  EXPECT_EQ(ksb_compare_date({-5, 12, 31}, {5, 1, 1}), -1);
  EXPECT_EQ(ksb_compare_time({1, 0, 0}, {0, 59, 59}), 1);
  EXPECT_EQ(ksb_compare_datetime({{2024, 1, 1}, {5, 0, 0}}, {{2024, 1, 1}, {5, 0, 1}}), -1);
}

TEST(DateText, FillsArraysWithADefaultText) {
  KsbDate dates[3];
  char text[] = "2024-01-31";
  EXPECT_EQ(ksb_str_to_date_array(dates, 3, text, nullptr, "2000-01-01"), 0);
  EXPECT_EQ(dates[0], (KsbDate{2024, 1, 31}));
  EXPECT_EQ(dates[2], (KsbDate{2000, 1, 1}));

  KsbTime time = {1, 2, 3};
  char blank[] = " ";
  EXPECT_EQ(ksb_str_to_time(&time, blank, nullptr, nullptr), 0);
  EXPECT_EQ(time, KsbTime{});
}

}  // namespace
