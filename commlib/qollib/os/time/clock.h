// The clocks of the process. Tests put a clock of their own in their place.
#pragma once

#include "commlib/qollib/os/time/time_value.h"

namespace QOL_OS {

// The wall clock: what people and peers read.
QOL_Time_Value gettimeofday();

// The wall clock in whole seconds, for time stamps: a fraction of the cost.
int64_t wall_seconds();

// Also the minutes that bring local time to UTC. Either may be null. -1 when the time
// zone is not known.
int gettimeofday(QOL_Time_Value* now, int32_t* bias_minutes);

// The time since the system's start: it never goes back. Deadlines count on it.
QOL_Time_Value get_uptime();

// No cycle counter is read: always 0.
constexpr uint64_t rdtsc() { return 0; }

// Both clocks read from here once it is set; null brings the system's back.
struct ClockSource {
  virtual ~ClockSource() = default;
  virtual QOL_Time_Value wall() = 0;
  virtual QOL_Time_Value uptime() = 0;
};
void set_clock_source(ClockSource* source);

}  // namespace QOL_OS
