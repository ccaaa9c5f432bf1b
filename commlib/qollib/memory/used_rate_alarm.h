// UsedRateAlarm calls report_alarm() when 60 per cent or more of the nodes of a
// shm_hashtable_expire are in use, at most once a minute.
//
//   alarm.check(used_nodes, all_nodes);  // before each insertion
#pragma once

#include <atomic>
#include <cstdint>

namespace QOL_LIB {

// For an alarm that an operator should get, with a JSON object as its `content`. It does nothing,
// since there is no service for alarms.
inline int32_t report_alarm(int32_t /*type*/, int32_t /*level*/, int32_t /*flag*/,
                            const char* /*title*/, const char* /*content*/) {
  return 0;
}

class UsedRateAlarm {
 public:
  void check(uint64_t used, uint64_t nodes) {
    if (used * 1000 >= nodes * kPerMille && begin_alarm()) report(used * 1000 / nodes);
  }

  // Notes that an alarm is raised now. Returns false, and notes nothing, if the last alarm was
  // raised within the last minute.
  bool begin_alarm();

 private:
  static constexpr uint64_t kPerMille = 600;

  static void report(uint64_t per_mille);

  std::atomic<int64_t> last_alarm_{0};  // seconds since 1970
};

}  // namespace QOL_LIB
