#include "derivuz/kyt_sdk/base/process/random.h"

#include <atomic>
#include <random>

#include "commlib/qollib/hash/crc.h"

namespace kyt_sdk_impl {

// The number is the CRC-32 of a counter, so none comes a second time before all others have come.
// The counter begins at random. If it began with the time, the servers of a cluster, which may
// start in the same second, would all draw the same numbers.
uint32_t kyt_sdk_random() {
  static std::atomic<uint32_t> counter{std::random_device()()};
  const uint32_t count = ++counter;
  return ~QOL_LIB::crc32(0xFFFFFFFF, &count, sizeof(count));
}

}  // namespace kyt_sdk_impl
