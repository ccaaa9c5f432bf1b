#include "derivuz/kyt_sdk/base/process/random.h"

#include <atomic>
#include <random>

#include "commlib/qollib/hash/crc.h"

namespace kyt_sdk_impl {

// The CRC-32 of a counter: it never repeats a number before all others have come. The counter
// doesn't begin with the time, since a cluster's servers start in the same second.
uint32_t kyt_sdk_random() {
  static std::atomic<uint32_t> counter{std::random_device()()};
  const uint32_t count = ++counter;
  return ~QOL_LIB::crc32(0xFFFFFFFF, &count, sizeof(count));
}

}  // namespace kyt_sdk_impl
