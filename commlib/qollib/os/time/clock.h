// The clocks of the process. Tests replace them by a clock of their own.
#pragma once

#include "commlib/qollib/os/time/time_value.h"

namespace QOL_OS {

// The wall clock: what people and peers read.
QOL_Time_Value gettimeofday();

// The wall clock in whole seconds, which costs a fraction of the above. It is for time stamps.
int64_t wall_seconds();

// Also stores how many minutes have to be added to local time to get UTC. Either pointer may be
// null. Returns 0, or -1 if the time zone is not known.
int gettimeofday(QOL_Time_Value* now, int32_t* bias_minutes);

// The time since the system's start, which never goes back. It is the clock for deadlines, but
// not for those of locks, conditions and semaphores (thread/timed_wait.h).
QOL_Time_Value get_uptime();

// Always 0: no cycle counter is read.
constexpr uint64_t rdtsc() { return 0; }

// Once a source is set, both clocks are read from it. Null brings the system's clocks back.
struct ClockSource {
  virtual ~ClockSource() = default;
  virtual QOL_Time_Value wall() = 0;
  virtual QOL_Time_Value uptime() = 0;
};
void set_clock_source(ClockSource* source);

}  // namespace QOL_OS
