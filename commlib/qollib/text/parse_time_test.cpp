/*
 * Checks the fields that each layout yields, and the conversion to seconds in a time zone with
 * summer time. The fields are printed as one string, with 1900 added to the year and 1 to the
 * month, so an empty text appears as zeros only.
 */
#include "commlib/qollib/text/parse_time.h"

#include <gtest/gtest.h>

#include <cstdio>
#include <cstdlib>
#include <cstring>
#include <memory>
#include <string>

namespace QOL_LIB {
namespace {

struct Case {
  int layout;
  const char* text;
  const char* fields;  // year, month, day, hour, minute, second, microseconds
};

const Case kCases[] = {
    {kCompactDate, "20261209235959", "2026 12 9 0 0 0 0"},
    {kCompactDateTime, "20261212090313", "2026 12 12 9 3 13 0"},
    {kDateText, "2026-12-12 09:03:13", "2026 12 12 0 0 0 0"},
    {kDateTimeText, "2026-12-12 09:03:13", "2026 12 12 9 3 13 0"},
    {kMicrosecondText, "2026/12/12T09.03.13,000450", "2026 12 12 9 3 13 450"},
    {kMicrosecondText, "2026-12-12 09:0", "2026 12 12 9 0 0 0"},  // cut short
    {kMicrosecondText, "", "0 0 0 0 0 0 0"},
};

TEST(ParseTime, ReadsEachLayout) {
  for (const Case& row : kCases) {
    // The buffer ends with the text, so that the address sanitiser notices a read behind the text.
    const auto text = std::make_unique<char[]>(strlen(row.text) + 1);
    strcpy(text.get(), row.text);
    tm time{};
    // Starts at 1, so that a 0 in the table must come from the parser.
    uint32_t microseconds = 1;
    parse_time_fields(row.layout, text.get(), &time, &microseconds);
    char fields[100];
    snprintf(fields, sizeof(fields), "%d %d %d %d %d %d %u", time.tm_year + 1900, time.tm_mon + 1,
             time.tm_mday, time.tm_hour, time.tm_min, time.tm_sec, microseconds);
    EXPECT_STREQ(fields, row.fields) << row.text;
  }
}

TEST(ParseTime, TakesTheTextForLocalTimeInWinterAndInSummer) {
  // This zone is one hour ahead of UTC in winter and two in summer, so 09:03:13 means 08:03:13 UTC
  // in December and 07:03:13 in July.
  setenv("TZ", "CET-1CEST,M3.5.0,M10.5.0/3", 1);
  EXPECT_EQ(parse_time(kDateTimeText, "2026-12-12 09:03:13"), 1797062593);
  EXPECT_EQ(parse_time(kDateTimeText, "2026-07-12 09:03:13"), 1783839793);
  unsetenv("TZ");
  // Makes the C library read the environment again, so the zone doesn't stay for later tests.
  tzset();
  // The layouts run from 0 to 4, so 5 is the first unknown one.
  EXPECT_EQ(parse_time(5, "2026-12-12"), -1);
}

}  // namespace
}  // namespace QOL_LIB
