/*
 * Lets a key jump from bucket to higher bucket until a jump would pass the end, and returns the
 * last bucket it reached.
 */
#include "commlib/qollib/hash/jump_hash.h"

#include <algorithm>

namespace QOL_LIB {

int32_t jump_consistent_hash(uint64_t key, int32_t buckets, uint32_t fraction_bits) {
  if (buckets <= 0) return -1;
  // With 31 bits, scale is 2^62. From 33 bits on, the shift would be too wide for 64 bits.
  fraction_bits = std::min(fraction_bits, 31u);
  const uint64_t scale = uint64_t{1} << (31 + fraction_bits);
  const uint64_t fraction_mask = (uint64_t{1} << fraction_bits) - 1;
  uint64_t bucket = 0;
  uint64_t next = 0;
  do {
    bucket = next;
    key = key * 0x27bb2ee687b0b0fd + 1;
    // The divisor is at most 2^31, so the factor is at least 1 in fixed point. Thus `next` is
    // always above `bucket`, and the loop ends.
    const uint64_t factor = scale / ((key >> 33) + 1);
    // This is (bucket + 1) * factor >> fraction_bits. In one multiplication, it could overflow.
    next = ((bucket + 1) * (factor & fraction_mask) >> fraction_bits) +
           (bucket + 1) * (factor >> fraction_bits);
  } while (next < static_cast<uint64_t>(buckets));
  return static_cast<int32_t>(bucket);
}

}  // namespace QOL_LIB
