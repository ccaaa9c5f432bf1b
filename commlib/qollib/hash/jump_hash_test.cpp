/*
 * Compares the hash with a table of known buckets, and then checks what makes it consistent: what
 * happens to the keys when the number of buckets grows by one.
 */
#include "commlib/qollib/hash/jump_hash.h"

#include <gtest/gtest.h>

#include <vector>

namespace QOL_LIB {
namespace {

// The largest number of buckets. The jump that ends the loop may then go beyond 32 bits.
constexpr int32_t kMost = 0x7FFFFFFF;

// The expected buckets were calculated from the definition, with numbers of unlimited size. With 31
// bits, the published hash with floating-point numbers gives the same ones.
TEST(JumpHash, FollowsItsDefinition) {
  const struct {
    uint64_t key;
    int32_t buckets, with_0_bits, with_8_bits, with_31_bits;
  } kCases[] = {
      {1, 10, 6, 6, 6},
      {1, 1000, 426, 544, 549},
      {1, kMost, 246267397, 258106576, 262355607},
      {~0ull, 10, 8, 9, 9},
      {~0ull, 1000, 894, 311, 313},
      {~0ull, kMost, 390054037, 687258465, 699554662},
      {0xDEADBEEF, 1000, 168, 284, 285},
      {10001, 1, 0, 0, 0},
      {10001, 0, -1, -1, -1},
      {10001, -5, -1, -1, -1},
  };
  for (const auto& row : kCases) {
    // Fewer bits round the factor down more coarsely, so the same key may get another bucket: key
    // 1 of 1000 buckets gets 426, 544 or 549.
    EXPECT_EQ(jump_consistent_hash(row.key, row.buckets, 0), row.with_0_bits) << row.key;
    EXPECT_EQ(jump_consistent_hash(row.key, row.buckets, 8), row.with_8_bits) << row.key;
    EXPECT_EQ(jump_consistent_hash(row.key, row.buckets, 31), row.with_31_bits) << row.key;
  }
}

TEST(JumpHash, ANewBucketTakesItsShareAndMovesNothingElse) {
  constexpr uint64_t kKeys = 10000;
  uint64_t moved = 0;
  for (uint64_t key = 0; key < kKeys; ++key) {
    const int32_t before = jump_consistent_hash(key, 9, 31);
    const int32_t after = jump_consistent_hash(key, 10, 31);
    if (after == before) continue;
    // A key that moves may only go to the new bucket, which is number 9 as they count from 0.
    EXPECT_EQ(after, 9);
    ++moved;
  }
  // A tenth of the keys should move to the tenth bucket: 1000 of 10000, give or take 100.
  EXPECT_NEAR(static_cast<double>(moved), kKeys / 10.0, kKeys / 100.0);
}

}  // namespace
}  // namespace QOL_LIB
