// Numbers that tell the questions to the backend apart, so that an answer finds its own.
#pragma once

#include <atomic>
#include <cstdint>

#include "commlib/qollib/os/clock.h"

namespace kyt_sdk_impl {

// They go on from the time of the start, since the last run's answers may still come.
inline uint32_t next_echo_id() {
  static std::atomic<uint32_t> last{static_cast<uint32_t>(QOL_OS::gettimeofday().seconds())};
  return ++last;
}

}  // namespace kyt_sdk_impl
