// The jump consistent hash spreads keys evenly over numbered buckets. If a bucket is added at the
// end, as few keys as possible change their bucket.
#pragma once

#include <cstdint>

namespace QOL_LIB {

// Returns the key's bucket, from 0 on, or -1 if there are no buckets. The published hash uses
// floating-point numbers. This one uses whole numbers with `fraction_bits` bits (0 to 31) behind
// the point, so that it gives the same bucket on every machine. Programs that share buckets must
// use the same number of bits.
int32_t jump_consistent_hash(uint64_t key, int32_t buckets, uint32_t fraction_bits);

}  // namespace QOL_LIB
