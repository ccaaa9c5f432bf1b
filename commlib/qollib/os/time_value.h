// QOL_Time_Value: a point in time or a duration, in seconds and microseconds.
//
//   QOL_Time_Value deadline = QOL_OS::get_uptime() + QOL_Time_Value(0, 300000);
//
// Wall-clock values count from 1970 in UTC, uptime values from the system's start.
// The public interfaces and log lines use this type; code that stays inside a
// module is free to use std::chrono, which it converts to and from.
#pragma once

#include <chrono>
#include <cstdint>

class QOL_Time_Value {
 public:
  constexpr QOL_Time_Value() = default;
  constexpr explicit QOL_Time_Value(int32_t seconds, int32_t microseconds = 0)
      : seconds_(seconds), microseconds_(microseconds) {}
  constexpr explicit QOL_Time_Value(std::chrono::microseconds duration)
      : seconds_(static_cast<int32_t>(duration.count() / 1000000)),
        microseconds_(static_cast<int32_t>(duration.count() % 1000000)) {}

  constexpr int32_t seconds() const { return seconds_; }
  constexpr int32_t microseconds() const { return microseconds_; }
  constexpr int64_t to_usec() const { return seconds_ * int64_t{1000000} + microseconds_; }
  constexpr int64_t to_msec() const { return seconds_ * int64_t{1000} + microseconds_ / 1000; }
  constexpr std::chrono::microseconds duration() const {
    return std::chrono::microseconds(to_usec());
  }

 private:
  int32_t seconds_ = 0;
  int32_t microseconds_ = 0;
};
