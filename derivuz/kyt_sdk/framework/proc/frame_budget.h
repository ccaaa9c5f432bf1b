// FrameBudget: how many of the backend's frames one pass of proc may handle, however long that
// takes. It spreads a burst of frames over several passes, so that no pass holds up the game.
//
// The configuration says how many frames are allowed per second. During the first five minutes,
// each pass may handle 2000. Then, every five minutes, the passes of that time are counted, and the
// allowed frames are shared out among them. Each pass gets one frame more, so that its budget is
// never 0. For example, 1000 frames and 200 passes per second make a budget of 6.
//
// If passes become rarer in between, the budget doesn't wait for the next count: a pass may always
// handle what is allowed for the time since the pass before, but no more than for one second.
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
