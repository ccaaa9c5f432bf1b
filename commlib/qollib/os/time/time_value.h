// QOL_Time_Value: a point in time or a duration, in seconds and microseconds.
//
//   QOL_Time_Value deadline = QOL_OS::get_uptime() + QOL_Time_Value(0, 300000);
//
// Wall-clock values count from 1970 in UTC, uptime values from the system's start. The seconds have
// 32 bits, so from 2038 on a wall-clock value is negative. Where no other code asks for this type,
// use std::chrono, which it converts to and from.
#pragma once

#include <algorithm>
#include <chrono>
#include <compare>
#include <cstddef>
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

  // For values that are not negative.
  constexpr uint64_t to_msec_unsigned() const {
    return static_cast<uint64_t>(seconds_ * int64_t{1000}) +
           static_cast<uint32_t>(microseconds_) / 1000;
  }

  // For time-outs where 0 would mean "do not wait": less than a millisecond gives 1.
  constexpr int64_t to_msec_nonzero() const {
    const int64_t milliseconds = to_msec();
    return milliseconds == 0 && microseconds_ > 0 ? 1 : milliseconds;
  }

  constexpr bool is_positive() const { return to_usec() > 0; }

  // Both values are stored as they are given. Only differences are normalised, and sums of values
  // that are not negative.
  constexpr void set(int32_t seconds, int32_t microseconds) {
    seconds_ = seconds;
    microseconds_ = microseconds;
  }
  constexpr void set_microseconds(int32_t microseconds) { microseconds_ = microseconds; }
  constexpr void set_msec(uint64_t milliseconds) {
    set(static_cast<int32_t>(milliseconds / 1000),
        static_cast<int32_t>(milliseconds % 1000) * 1000);
  }
  constexpr void set_usec(uint64_t microseconds) {
    set(static_cast<int32_t>(microseconds / 1000000), static_cast<int32_t>(microseconds % 1000000));
  }

  constexpr QOL_Time_Value copy_out() const { return *this; }  // only for the backend's servers

  char* to_text(char* buffer, size_t length, uint32_t flags) const;  // see time_text.h

  friend constexpr auto operator<=>(const QOL_Time_Value&, const QOL_Time_Value&) = default;

  // If the sum is too large for the type, the result is the last second that the type can hold: a
  // caller that wants to wait for ever may add the largest time-out to the present time.
  friend constexpr QOL_Time_Value operator+(QOL_Time_Value a, QOL_Time_Value b) {
    int64_t seconds = int64_t{a.seconds_} + b.seconds_;
    int64_t microseconds = int64_t{a.microseconds_} + b.microseconds_;
    if (microseconds >= 1000000) {
      seconds += microseconds / 1000000;
      microseconds %= 1000000;
    }
    return QOL_Time_Value(static_cast<int32_t>(std::min<int64_t>(seconds, INT32_MAX)),
                          static_cast<int32_t>(microseconds));
  }

  // With `clamp`, a difference below 0 becomes 0. The operators - and -= always do that.
  static constexpr QOL_Time_Value subtract(QOL_Time_Value a, QOL_Time_Value b, bool clamp) {
    const std::chrono::microseconds difference = a.duration() - b.duration();
    return clamp && difference.count() < 0 ? QOL_Time_Value() : QOL_Time_Value(difference);
  }
  friend constexpr QOL_Time_Value operator-(QOL_Time_Value a, QOL_Time_Value b) {
    return subtract(a, b, true);
  }

  constexpr QOL_Time_Value& operator+=(QOL_Time_Value other) { return *this = *this + other; }
  constexpr QOL_Time_Value& operator-=(QOL_Time_Value other) { return *this = *this - other; }

 private:
  int32_t seconds_ = 0;
  int32_t microseconds_ = 0;
};
