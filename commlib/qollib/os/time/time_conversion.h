// Other ways to write down a time, to and from QOL_Time_Value.
#pragma once

#include <time.h>

#include <cstdint>

#include "commlib/qollib/os/time/time_value.h"

namespace QOL_OS {

constexpr QOL_Time_Value msec_to_time_value(int32_t milliseconds) {
  return QOL_Time_Value(milliseconds / 1000, milliseconds % 1000 * 1000);
}

constexpr QOL_Time_Value timespec_to_time_value(const timespec& value) {
  return QOL_Time_Value(static_cast<int32_t>(value.tv_sec),
                        static_cast<int32_t>(value.tv_nsec / 1000));
}

constexpr timespec time_value_to_timespec(QOL_Time_Value value) {
  return timespec{value.seconds(), value.microseconds() * 1000L};
}

// A time span in ticks of 100 nanoseconds.
constexpr QOL_Time_Value filetime_span_to_time_value(uint64_t ticks) {
  return QOL_Time_Value(static_cast<int32_t>(ticks / 10000000),
                        static_cast<int32_t>(ticks % 10000000 / 10));
}

// A file time: ticks of 100 nanoseconds since 1601. Times before 1970 give 0.
constexpr QOL_Time_Value filetime_to_time_value(uint64_t file_time) {
  constexpr uint64_t kTicksUntil1970 = 116444736000000000;
  return filetime_span_to_time_value(file_time > kTicksUntil1970 ? file_time - kTicksUntil1970 : 0);
}

}  // namespace QOL_OS
