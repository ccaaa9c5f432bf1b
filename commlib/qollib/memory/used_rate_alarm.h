// UsedRateAlarm tells when a table of fixed size runs full: from 60 per cent on, and at
// most once in 60 seconds.
//
//   alarm.check(used_nodes, all_nodes);  // before each insertion
#pragma once

#include <atomic>
#include <cstdint>

namespace QOL_LIB {

// Where the library says that something needs an operator's eye.
// It takes the alarm and drops it, since no receiver exists. `content` is a JSON object.
inline int32_t report_alarm(int32_t /*type*/, int32_t /*level*/, int32_t /*flag*/,
                            const char* /*title*/, const char* /*content*/) {
  return 0;
}

class UsedRateAlarm {
 public:
  void check(uint64_t used, uint64_t nodes) {
    if (used * 1000 >= nodes * kPerMille && is_due()) report(used * 1000 / nodes);
  }

  // Whether the last alarm is more than a minute old. If so, the next minute begins.
  bool is_due();

 private:
  static constexpr uint64_t kPerMille = 600;

  static void report(uint64_t per_mille);

  std::atomic<int64_t> last_alarm_{0};  // seconds since 1970
};

}  // namespace QOL_LIB
