// RateWindow tells how often something happens, every few seconds.
//
//   if (const auto rate = window.count()) log(rate->per_second());
//
// Any thread may count, and none waits for another one.
#pragma once

#include <atomic>
#include <cstdint>
#include <optional>

#include "commlib/qollib/os/time/clock.h"

namespace kyt_sdk_impl {

class RateWindow {
 public:
  struct Rate {
    uint32_t count;
    uint32_t seconds;
    uint32_t per_second() const { return count / seconds; }
  };

  // Counts one event. The first call after more than five seconds ends the window: it returns the
  // window's rate, and a new window begins. All other calls return nothing.
  std::optional<Rate> count() {
    count_.fetch_add(1, std::memory_order_relaxed);
    int32_t start = start_;
    const int32_t now = QOL_OS::get_uptime().seconds();
    if (now - start <= kSeconds || !start_.compare_exchange_strong(start, now)) return std::nullopt;
    return Rate{count_.exchange(0), static_cast<uint32_t>(now - start)};
  }

 private:
  static constexpr int32_t kSeconds = 5;

  std::atomic<int32_t> start_{QOL_OS::get_uptime().seconds()};
  std::atomic<uint32_t> count_{0};
};

}  // namespace kyt_sdk_impl
