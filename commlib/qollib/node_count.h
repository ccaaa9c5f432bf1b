// The sizes that a hash table of fixed capacity may have.
#pragma once

#include <cstdint>

namespace QOL_LIB {

// The smallest size with room for `requested` nodes. Sizes are primes, so that keys
// spread over the buckets; the largest is 4294967291.
uint64_t suggest_node_count(uint64_t requested);

}  // namespace QOL_LIB
