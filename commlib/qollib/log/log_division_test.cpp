/*
 * Checks how log files are named by time, how periods are counted back, and which suffixes are
 * recognised as stamps. The divisions come from find_log_division() and the expected suffixes
 * stand in tables. Local time decides the names, so the fixture sets a fixed zone before each
 * test.
 */
#include "commlib/qollib/log/log_division.h"

#include <gtest/gtest.h>
#include <stdlib.h>
#include <time.h>

namespace {

using namespace QOL_LIB;

class LogDivisions : public testing::Test {
 protected:
  LogDivisions() {
    // POSIX counts the offset westwards, hence the minus for a zone in the east.
    setenv("TZ", "CST-8", 1);  // eight hours ahead of UTC
    tzset();
  }
  ~LogDivisions() override {
    // Later tests in this process get the system's zone back.
    unsetenv("TZ");
    tzset();
  }
};

TEST_F(LogDivisions, NameFilesAfterTheLocalTimeAtWhichTheyBegin) {
  constexpr int64_t kTime = 1797037393;  // 2026-12-12 09:03:13 there, 01:03:13 UTC
  struct Case {
    int division;
    const char* suffix;
  };
  // Times are rounded down to the start of their period: 09:03 gives 0900 for 5 and for 15
  // minutes.
  for (const Case& c : {
           Case{kLogUndivided, ".log"},
           Case{kLogBySize, ".log"},
           Case{kLogBy5Minutes, "_20261212_0900.log"},
           Case{kLogBy15Minutes, "_20261212_0900.log"},
           Case{kLogByHour, "_20261212_09.log"},
           Case{kLogBy6Hours, "_20261212_08.log"},  // 08:00 is midnight in UTC
           Case{kLogByDay, "_20261212.log"},
           Case{kLogByDayAlias, "_20261212.log"},
           Case{kLogByMonth, "_202612.log"},
           Case{kLogByYear, "_2026.log"},
       }) {
    EXPECT_EQ(find_log_division(c.division)->file_suffix(kTime), c.suffix) << c.division;
  }
  EXPECT_EQ(find_log_division(103), nullptr);
}

TEST_F(LogDivisions, CountFilesByTheCalendar) {
  const struct {
    int division;
    const char* now;
    int64_t count;
    const char* suffix;
  } kCases[] = {
      {kLogByDay, "2024-03-01 00:00", 1, "_20240229.log"},
      {kLogByMonth, "2026-12-12 09:00", 0, "_202612.log"},
      {kLogByMonth, "2026-03-31 23:59", 1, "_202602.log"},
      {kLogByMonth, "2026-03-01 00:00", 1, "_202602.log"},
      {kLogByMonth, "2026-01-31 12:00", 13, "_202412.log"},
      {kLogByYear, "2026-01-01 00:00", 1, "_2025.log"},
      {kLogByYear, "2024-02-29 12:00", 1, "_2023.log"},
      {kLogByYear, "2024-12-31 23:59", 4, "_2020.log"},
  };
  // Fixed lengths would fail here. Going back 4 times 365 days from 2024-12-31 ends on 2021-01-01,
  // not in 2020, and a month before March 31 would be February 31.
  for (const auto& c : kCases) {
    // strptime() sets just the fields in its format, so the others must start at zero for
    // mktime().
    tm now{};
    ASSERT_TRUE(strptime(c.now, "%Y-%m-%d %H:%M", &now));
    const LogDivision& division = *find_log_division(c.division);
    EXPECT_EQ(division.file_suffix(division.periods_before(mktime(&now), c.count)), c.suffix)
        << c.count << " before " << c.now;
  }
}

TEST_F(LogDivisions, TellStampsFromOtherNumbers) {
  struct Case {
    int division;
    const char* suffix;
    bool is_stamp;
  };
  // The digits must have the division's length and form a possible date or hour, and nothing may
  // follow ".log".
  for (const Case& c : {
           Case{kLogByHour, "_20261212_00.log", true},
           Case{kLogBy5Minutes, "_20261212_0000.log", true},
           Case{kLogByHour, "_20261212.log", false},  // a daily log has this one
           Case{kLogByHour, "_20261212_24.log", false},
           Case{kLogByDay, "_1234.log", false},  // the number of a process
           Case{kLogByYear, "_1234.log", true},  // the same, but it looks like a year
           Case{kLogByDay, "_20261312.log", false},
           Case{kLogByDay, "_20261212.log.1", false},
           Case{kLogByDay, "_20261212_1234.log", false},
           Case{kLogByMonth, "_1234567.log", false},
           Case{kLogByDay, ".log", false},
           Case{kLogByDay, "", false},
       }) {
    EXPECT_EQ(find_log_division(c.division)->is_file_suffix(c.suffix), c.is_stamp) << c.suffix;
  }
}

TEST_F(LogDivisions, ReadTheNumberOfAFullFile) {
  EXPECT_EQ(full_file_number(".log.12"), 12u);
  // A number counts if it consists of digits up to the end and directly follows a leading ".log.".
  for (const char* other : {".log", ".log.", ".log.1x", ".log.-1", "_77.log.1", ".log.bak", ""}) {
    EXPECT_EQ(full_file_number(other), std::nullopt) << other;
  }
}

}  // namespace
