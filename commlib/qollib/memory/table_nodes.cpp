/*
 * Chooses how many nodes a table gets, from a fixed list of sizes, so that equal requests lead to
 * equal layouts in each program that shares a block.
 */
#include "commlib/qollib/memory/table_nodes.h"

#include <algorithm>
#include <iterator>

namespace QOL_LIB {
namespace {

// Never change these sizes: a program with other sizes refuses the tables that are in shared memory
// already.
constexpr uint64_t kNodeCounts[] = {
    53,        97,        193,       389,        769,        1543,       3079,      6151,
    12289,     21101,     31957,     42953,      53657,      63761,      73009,     83207,
    93199,     101051,    111187,    120851,     130699,     141283,     150383,    161503,
    170899,    181639,    191657,    203431,     252817,     310823,     408869,    510989,
    603881,    710531,    803171,    909613,     1008853,    1220027,    1572869,   1820009,
    2120009,   3145739,   4220039,   4620001,    5120029,    6291469,    7320011,   8120023,
    9320009,   12582917,  21200021,  31200007,   40200071,   50331653,   65200013,  74200013,
    83200009,  90200017,  100663319, 201326611,  312000019,  402653189,  512000009, 622000003,
    732000011, 805306457, 922000007, 1610612741, 3221225473, 4294967291,
};
static_assert(std::size(kNodeCounts) == 70);

}  // namespace

// Returns the smallest listed size that is not below `requested`: 53 gives 53, and 54 gives 97.
// The list must ascend for this search. A request above the last size gets that size, 4294967291,
// and so fewer nodes than it asked for.
uint64_t suggest_node_count(uint64_t requested) {
  const uint64_t* fits =
      std::lower_bound(std::begin(kNodeCounts), std::end(kNodeCounts), requested);
  return fits == std::end(kNodeCounts) ? fits[-1] : *fits;
}

}  // namespace QOL_LIB
