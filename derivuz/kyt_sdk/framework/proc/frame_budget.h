// FrameBudget: how many of the backend's frames one proc pass may handle, so that a burst is
// spread over passes and doesn't hold up the game.
//
// At first 2000. Every five minutes it follows from how often passes really came: together they
// handle as many frames a second as the configuration allows, and each pass one more, so that none
// stands still: 1200 where 1000 are allowed and 200 passes come. A loop that has become slower
// since then doesn't wait for that: each pass may handle what is allowed in the time since the one
// before, a second's worth at most.
#pragma once

#include <chrono>
#include <cstdint>

namespace kyt_sdk_impl {

class FrameBudget {
 public:
  // Called once a pass.
  uint32_t get_max_recv_pkg_per_time(std::chrono::microseconds uptime, uint32_t max_per_second);

 private:
  uint32_t budget_ = 2000;
  std::chrono::microseconds window_start_{0};  // 0 before the first pass
  std::chrono::microseconds last_pass_{0};
  uint32_t passes_ = 0;
};

}  // namespace kyt_sdk_impl
