#include "derivuz/kyt_sdk/framework/proc/frame_budget.h"

#include <algorithm>
#include <utility>

#include "derivuz/kyt_sdk/base/log/log.h"

namespace kyt_sdk_impl {
namespace {

using std::chrono::microseconds;

// How many frames each of `passes` may handle, so that together they handle what is allowed in
// `time`.
uint32_t share(uint32_t max_per_second, microseconds time, uint32_t passes) {
  const uint64_t frames = max_per_second * static_cast<uint64_t>(time.count()) / 1'000'000;
  return static_cast<uint32_t>(std::min<uint64_t>(frames / passes + 1, UINT32_MAX));
}

}  // namespace

uint32_t FrameBudget::get_max_recv_pkg_per_time(microseconds uptime, uint32_t max_per_second) {
  constexpr std::chrono::minutes kWindow(5);
  constexpr microseconds kLongestPause = std::chrono::seconds(1);
  if (window_start_ == microseconds(0)) window_start_ = last_pass_ = uptime;
  ++passes_;
  if (const microseconds window = uptime - window_start_; window >= kWindow) {
    budget_ = share(max_per_second, window, passes_);
    SDK_LOG(kLogInfo, "count max_recv_pkg_per_time = %u, proc_call_times = %u", budget_, passes_);
    passes_ = 0;
    window_start_ = uptime;
  }
  const microseconds pause = uptime - std::exchange(last_pass_, uptime);
  return std::max(budget_, share(max_per_second, std::min(pause, kLongestPause), 1));
}

}  // namespace kyt_sdk_impl
