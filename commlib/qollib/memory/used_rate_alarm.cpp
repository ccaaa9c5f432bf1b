#include "commlib/qollib/memory/used_rate_alarm.h"

#include <cinttypes>
#include <cstdio>
#include <cstdlib>

#include "commlib/qollib/os/time/clock.h"

namespace QOL_LIB {

bool UsedRateAlarm::begin_alarm() {
  const int64_t now = QOL_OS::gettimeofday().seconds();
  // From 2038 on, seconds() is negative: without abs(), no alarm would be raised any more.
  if (std::abs(now - last_alarm_.load(std::memory_order_relaxed)) <= 60) return false;
  last_alarm_.store(now, std::memory_order_relaxed);
  return true;
}

void UsedRateAlarm::report(uint64_t per_mille) {
  char content[64];
  snprintf(content, sizeof(content), "{\"used_rate\":\"%" PRIu64 "\"}", per_mille);
  report_alarm(1, 1, 1, "share memory used rate over threshold", content);
}

}  // namespace QOL_LIB
