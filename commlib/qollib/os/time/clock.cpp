/*
 * Reads the wall clock and the uptime, from the system or from the source that is set. Each read
 * looks up the source anew, so a change takes effect at the next call.
 */
#include "commlib/qollib/os/time/clock.h"

#include <time.h>

#include <atomic>

namespace QOL_OS {
namespace {

std::atomic<ClockSource*> source{nullptr};

QOL_Time_Value read_clock(clockid_t clock) {
  timespec now{};
  clock_gettime(clock, &now);
  return QOL_Time_Value(static_cast<int32_t>(now.tv_sec), static_cast<int32_t>(now.tv_nsec / 1000));
}

}  // namespace

// The source is not owned: it must outlive its use by any thread.
void set_clock_source(ClockSource* new_source) { source.store(new_source); }

QOL_Time_Value gettimeofday() {
  if (ClockSource* set = source.load(std::memory_order_acquire)) return set->wall();
  return read_clock(CLOCK_REALTIME);
}

int64_t wall_seconds() {
  if (ClockSource* set = source.load(std::memory_order_acquire)) return set->wall().seconds();
  // The coarse clock advances with the timer tick, so it may trail gettimeofday() slightly.
  return read_clock(CLOCK_REALTIME_COARSE).seconds();
}

int gettimeofday(QOL_Time_Value* now, int32_t* bias_minutes) {
  const QOL_Time_Value wall = gettimeofday();
  if (now) *now = wall;
  if (!bias_minutes) return 0;
  // The time is already stored here, even if the zone lookup fails. At UTC+8, tm_gmtoff is 28800,
  // which gives -480.
  const time_t seconds = wall.seconds();
  tm local{};
  if (!localtime_r(&seconds, &local)) return -1;
  *bias_minutes = static_cast<int32_t>(-local.tm_gmtoff / 60);
  return 0;
}

QOL_Time_Value get_uptime() {
  if (ClockSource* set = source.load(std::memory_order_acquire)) return set->uptime();
  return read_clock(CLOCK_MONOTONIC);
}

}  // namespace QOL_OS
