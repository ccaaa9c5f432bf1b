// Sleeping, in whole milliseconds. Less than one millisecond only lets other threads run.
#pragma once

#include <chrono>
#include <cstdint>
#include <thread>

#include "commlib/qollib/os/time/time_value.h"

namespace QOL_OS {

inline int sleep(QOL_Time_Value time) {
  const std::chrono::milliseconds whole(time.to_msec());
  if (whole.count() > 0) {
    std::this_thread::sleep_for(whole);
  } else {
    std::this_thread::yield();
  }
  return 0;
}

inline int sleep(int32_t seconds) { return sleep(QOL_Time_Value(seconds)); }

inline int usleep(uint32_t microseconds) {
  return sleep(QOL_Time_Value(std::chrono::microseconds(microseconds)));
}

}  // namespace QOL_OS
