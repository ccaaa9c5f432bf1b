// FrameBudget: how many of the backend's frames one proc pass may handle, so that a burst is
// spread over passes and doesn't hold up the game.
//
// At first 2000. Every five minutes it follows from how often passes really came: together
// they handle as many frames a second as the configuration allows.
#pragma once

#include <cstdint>

namespace kyt_sdk_impl {

class FrameBudget {
 public:
  // Called once a pass.
  uint32_t get_max_recv_pkg_per_time(int64_t now, uint32_t max_per_second);

 private:
  static constexpr uint32_t kWindowSeconds = 300;

  uint32_t budget_ = 2000;
  int64_t window_start_ = 0;
  uint32_t passes_ = 0;
};

}  // namespace kyt_sdk_impl
