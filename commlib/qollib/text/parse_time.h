// Read dates and times that are written in one of five fixed layouts.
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

// Reads the digits at the places that the layout gives them, without checking that they are digits.
// The characters between them may be anything. Numbers that are missing in the layout or in the
// text count as 0, so without a month `tm_mon` is -1. If the layout is unknown, `fields` stays as
// it is, and `microseconds` is 0.
void parse_time_fields(int layout, const char* text, tm* fields, uint32_t* microseconds = nullptr);

// Returns the seconds since 1970 for a text in local time, or -1 if the layout is unknown.
time_t parse_time(int layout, const char* text);

}  // namespace QOL_LIB
