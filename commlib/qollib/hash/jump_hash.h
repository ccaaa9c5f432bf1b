// The jump consistent hash: spreads keys evenly over numbered buckets, and moves as few of
// them as possible when a bucket is added at the end.
#pragma once

#include <cstdint>

namespace QOL_LIB {

// The key's bucket, from 0; -1 without buckets. The published hash divides in floating point;
// this one counts with `fraction_bits` (0 to 31) bits behind the point, the same everywhere.
// All who share keys must use the same number of bits.
int32_t jump_consistent_hash(uint64_t key, int32_t buckets, uint32_t fraction_bits);

}  // namespace QOL_LIB
