// KytSdkStatReport sends the statistics (base/statistics/reporter.h) to the backend, once in every
// five minutes of the wall clock. If the backend can't be reached, it never gets the values of
// these five minutes. The monitor file gets them anyway.
//
// Only the configuration thread uses it.
#pragma once

#include <cstdint>

namespace kyt_sdk_impl {

class KytSdkStatReport {
 public:
  // Makes the first report due at the end of the current five minutes.
  void begin_cycle();

  // Sends a report if one is due. Returns 0, -1 if no proxy is known, or kConnectFailed.
  int32_t report_stat_data();

 private:
  uint32_t last_report_time_ = 0;  // seconds since 1970
};

}  // namespace kyt_sdk_impl
