// Reads dates that are written in one of five fixed layouts.
//
//   time_t start = parse_time(kDateTimeText, "2026-12-12 09:03:13");  // local time
#pragma once

#include <cstdint>
#include <ctime>

namespace QOL_LIB {

enum TimeLayout : int {
  kCompactDate = 0,      // YYYYMMDD
  kCompactDateTime = 1,  // YYYYMMDDhhmmss
  kDateText = 2,         // YYYY-MM-DD
  kDateTimeText = 3,     // YYYY-MM-DD hh:mm:ss
  kMicrosecondText = 4,  // YYYY-MM-DD hh:mm:ss.uuuuuu
};

// Digits are taken from their places; what stands between them is not looked at. Fields that
// the layout or the text lacks become 0. An unknown layout changes nothing.
void parse_time_fields(int layout, const char* text, tm* fields, uint32_t* microseconds = nullptr);

// Seconds since 1970; -1 for an unknown layout.
time_t parse_time(int layout, const char* text);

}  // namespace QOL_LIB
