/*
 * Compares the raw numbers in a vector's block with what each change must leave there, and
 * restores vectors from damaged headers.
 */
#include "commlib/qollib/memory/shm_vector.h"

#include <gtest/gtest.h>

#include <array>

namespace {

using Vector = QOL_LIB::shm_vector<uint64_t>;
using Block = std::array<uint64_t, 6>;  // area size, capacity, count, three elements

TEST(ShmVector, StandsInItsBlock) {
  Block block{9, 9, 9, 9, 9, 9};
  auto vector = Vector::initialize(3, block.data(), false);
  vector->push_back(7);
  vector->resize(2);
  // The size is 24 + 3 * 8 = 48. The last 9 was never an element, so resize() left it alone.
  EXPECT_EQ(block, (Block{48, 3, 2, 7, 0, 9}));
  vector->assign(std::array<uint64_t, 3>{1, 2, 3});
  vector->resize(1);
  EXPECT_EQ(block, (Block{48, 3, 1, 1, 0, 0}));
}

TEST(ShmVector, TrustsNothingThatItRestores) {
  for (Block damaged : {Block{47, 3, 0}, Block{48, 4, 0}, Block{48, 3, 4}}) {
    EXPECT_FALSE(Vector::initialize(3, damaged.data(), true));
  }
  Block block{48, 3, 2, 5, 6};
  const auto vector = Vector::initialize(3, block.data(), true);
  EXPECT_EQ(vector->elements().back(), 6u);
  // Damage after the restore: size() cuts the count to the capacity.
  block[2] = 1000;
  EXPECT_EQ(vector->size(), 3u);
}

}  // namespace
