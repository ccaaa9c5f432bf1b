#include "derivuz/kyt_sdk/framework/proc/frame_budget.h"

#include <algorithm>

#include "derivuz/kyt_sdk/base/log/log.h"

namespace kyt_sdk_impl {

uint32_t FrameBudget::get_max_recv_pkg_per_time(int64_t now, uint32_t max_per_second) {
  if (window_start_ == 0 || now < window_start_) {  // or the clock went back
    window_start_ = now;
    passes_ = 0;
  }
  ++passes_;
  const uint64_t seconds = static_cast<uint64_t>(now - window_start_);
  if (seconds < kWindowSeconds) return budget_;

  const uint64_t frames = max_per_second * seconds / passes_ + 1;
  budget_ = static_cast<uint32_t>(std::min<uint64_t>(frames, UINT32_MAX));
  SDK_LOG(kLogInfo, "count max_recv_pkg_per_time = %u, proc_call_times = %u", budget_, passes_);
  passes_ = 0;
  window_start_ = now;
  return budget_;
}

}  // namespace kyt_sdk_impl
