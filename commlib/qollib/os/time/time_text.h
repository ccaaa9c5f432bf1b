// Times as people read them.
#pragma once

#include <time.h>

#include <cstddef>
#include <cstdint>

#include "commlib/qollib/os/time/time_value.h"

namespace QOL_OS {

// A text needs one flag of each group. If a group has several, the first of them counts.
enum TimeTextFlags : uint32_t {
  kTimeLocal = 0x1,
  kTimeUtc = 0x2,

  kTimeNumeric = 0x10,  // 2024-02-29 13:05:09.000042
  kTimeTextual = 0x20,  // Thu Feb 29 2024 13:05:09.000042

  kTimeToMicroseconds = 0x400,
  kTimeToSeconds = 0x200,
  kTimeToDate = 0x100,
};

// Returns the buffer, or null if it is too short. If a group has no flag, returns null with
// kInvalid in errno. A textual date needs 25 bytes even without the time.
char* time_to_text(QOL_Time_Value value, char* buffer, size_t length, uint32_t flags);

// Writes the stamp of log lines: local time, numeric, to microseconds. It is cut to fit.
char* timestamp_text(QOL_Time_Value value, char* buffer, size_t length);

// Writes 2024-02-29T13:05:09.000042Z, cut to fit.
char* time_to_iso_text(QOL_Time_Value value, char* buffer, size_t length);

// Returns how many seconds local time is ahead of UTC now.
int32_t timezone_offset();

// Returns whether two moments, in seconds since 1970, lie on the same day in local time.
bool is_same_day(time_t a, time_t b);

}  // namespace QOL_OS
