// KytSdkStatReport sends the statistics (base/statistics/reporter.h) to the backend, once in every
// five minutes of the wall clock. When the backend is gone, that cycle's values are lost; the
// monitor file gets them all the same.
//
// Only the configuration thread uses it.
#pragma once

#include <cstdint>

namespace kyt_sdk_impl {

class KytSdkStatReport {
 public:
  // The next report is due when the five minutes that run now have ended.
  void begin_cycle();

  // Reports if that is due. 0, -1 when no proxy is known, or kConnectFailed.
  int32_t report_stat_data();

 private:
  uint32_t last_report_time_ = 0;  // seconds since 1970
};

}  // namespace kyt_sdk_impl
