#include "derivuz/kyt_sdk/base/process/random.h"

#include <atomic>

#include "commlib/qollib/hash/crc.h"
#include "commlib/qollib/os/time/clock.h"

namespace kyt_sdk_impl {

// The CRC-32 of a counter: it never repeats a number before all others have come.
uint32_t kyt_sdk_random() {
  static std::atomic<uint32_t> counter{static_cast<uint32_t>(QOL_OS::gettimeofday().seconds())};
  const uint32_t count = ++counter;
  return ~QOL_LIB::crc32(0xFFFFFFFF, &count, sizeof(count));
}

}  // namespace kyt_sdk_impl
