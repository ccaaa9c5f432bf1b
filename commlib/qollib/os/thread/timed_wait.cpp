/*
 * Converts deadlines on the wall clock into time left, and that into a moment on kWaitClock.
 */
#include "commlib/qollib/os/thread/timed_wait.h"

#include "commlib/qollib/os/time/clock.h"
#include "commlib/qollib/os/time/time_conversion.h"

namespace QOL_OS {

QOL_Time_Value time_left(const timespec& wall_deadline) {
  return timespec_to_time_value(wall_deadline) - gettimeofday();
}

timespec wait_deadline(const timespec& wall_deadline) {
  constexpr long kSecond = 1000000000;
  const timespec left = time_value_to_timespec(time_left(wall_deadline));
  timespec deadline{};
  clock_gettime(kWaitClock, &deadline);
  // Carries whole seconds before tv_nsec is overwritten: 5.8 s plus 0.5 s gives 1300000000 ns,
  // hence 6 s and 300000000 ns.
  deadline.tv_sec += left.tv_sec + (deadline.tv_nsec + left.tv_nsec) / kSecond;
  deadline.tv_nsec = (deadline.tv_nsec + left.tv_nsec) % kSecond;
  return deadline;
}

}  // namespace QOL_OS
