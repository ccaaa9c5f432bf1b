// Times as people read them.
#pragma once

#include <time.h>

#include <cstddef>
#include <cstdint>

#include "commlib/qollib/os/time/time_value.h"

namespace QOL_OS {

// One flag of each group; of several, the first counts.
enum TimeTextFlags : uint32_t {
  kTimeLocal = 0x1,
  kTimeUtc = 0x2,

  kTimeNumeric = 0x10,  // 2024-02-29 13:05:09.000042
  kTimeTextual = 0x20,  // Thu Feb 29 2024 13:05:09.000042

  kTimeToMicroseconds = 0x400,
  kTimeToSeconds = 0x200,
  kTimeToDate = 0x100,
};

// Returns the buffer; null when it is too short, or, with errno, when a group has no
// flag. A textual date needs as much room as one with the time: 25 bytes.
char* time_to_text(QOL_Time_Value value, char* buffer, size_t length, uint32_t flags);

// The stamp of log lines: local time, numeric, to microseconds. It is cut to fit.
char* timestamp_text(QOL_Time_Value value, char* buffer, size_t length);

// 2024-02-29T13:05:09.000042Z, cut to fit.
char* time_to_iso_text(QOL_Time_Value value, char* buffer, size_t length);

// Seconds that local time is ahead of UTC now.
int32_t timezone_offset();

// Whether two moments, in seconds since 1970, fall on one local day.
bool is_same_day(time_t a, time_t b);

}  // namespace QOL_OS
