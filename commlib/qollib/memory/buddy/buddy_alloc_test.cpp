/*
 * Tests BuddyAlloc and MultiBuddyAlloc through what callers see: results, addresses, log lines and
 * usage. Several tests rely on the exact order of splitting, in which the upper half is handed out
 * first. churn() is the shared load test for both allocators, run with the heap as fallback so
 * that no request may fail.
 */
#include "commlib/qollib/memory/buddy/buddy_alloc.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <random>
#include <span>
#include <vector>

#include "commlib/qollib/memory/buddy/multi_buddy_alloc.h"
#include "testing/log_lines.h"
#include "testing/process/allocations.h"

namespace {

// Takes and frees blocks at random, and checks that each block keeps what was written into it.
void churn(auto& allocator) {
  // The fixed seed makes each run the same.
  std::mt19937 random(1);
  std::vector<std::span<char>> blocks(200);
  const auto release = [&](size_t i) {
    if (blocks[i].empty()) return;
    // The index of a block is its fill byte. 200 indexes fit in a byte without repeats, so a stray
    // write from another block shows up.
    ASSERT_EQ(std::ranges::count(blocks[i], static_cast<char>(i)), std::ssize(blocks[i]));
    allocator.free(blocks[i].data());
  };
  for (int round = 0; round < 5000; ++round) {
    // The bound is a power of two from 2 to 2048, so lengths run from 1 to 2048 and short ones are
    // more frequent.
    const size_t i = random() % blocks.size(), length = 1 + random() % (2 << random() % 11);
    release(i);
    blocks[i] = {static_cast<char*>(allocator.alloc(length)), length};
    ASSERT_NE(blocks[i].data(), nullptr);
    std::ranges::fill(blocks[i], static_cast<char>(i));
  }
  for (size_t i = 0; i < blocks.size(); ++i) release(i);
}

// A size is doubled up from the smallest block: 100 with blocks of 20 gives 160. One byte more
// than 2 GiB would need 4 GiB and is refused. On failure the size stays as it was.
TEST(BuddyAlloc, RoundsItsSizeUpToABlock) {
  const struct {
    size_t size, min_block;
    int result;
    size_t total;
  } kCases[] = {
      {4194304, 16, 0, 4194304},
      {5000000, 1, 0, 8388608},
      {100, 20, 0, 160},
      {17, 64, 0, 64},
      {16, 16, -1, 16},
      {(1u << 31) + 1, 16, -2, (1u << 31) + 1},
      {SIZE_MAX, 16, -2, SIZE_MAX},
  };
  for (const auto& c : kCases) {
    BuddyAlloc allocator;
    size_t size = c.size;
    EXPECT_EQ(allocator.init(&size, c.min_block, false), c.result) << c.size;
    EXPECT_EQ(size, c.total) << c.size;
    // For SIZE_MAX the sum wraps to 0, which alloc() refuses as well.
    EXPECT_EQ(allocator.alloc(size + 1), nullptr) << c.size;
    EXPECT_EQ(allocator.alloc(size) != nullptr, c.result == 0) << c.size;
    // Either the whole buffer is taken by now, or there is none.
    EXPECT_EQ(allocator.alloc(1), nullptr) << c.size;
  }
}

TEST(BuddyAlloc, SplitsFromTheTopAndMergesBack) {
  char buffer[1024];
  BuddyAlloc allocator;
  EXPECT_EQ(allocator.init_buddy_on_buffer(1000, 16, buffer, 1023, nullptr, false), -3);
  ASSERT_EQ(allocator.init_buddy_on_buffer(1000, 16, buffer, 1024, nullptr, false), 0);
  // Six splits lead from 1024 down to 16. They leave one free block of each size from 16 to 512,
  // so the next two requests need no split.
  EXPECT_EQ(allocator.alloc(1), buffer + 1008);
  EXPECT_EQ(allocator.alloc(16), buffer + 992);
  EXPECT_EQ(allocator.alloc(100), buffer + 768);
  allocator.free(buffer + 1008);
  // The first free() finds its buddy taken. This one merges three times, up to 128 bytes at 896,
  // and stops because the block at 768 is in use: 3 merges in 2 calls.
  allocator.free(buffer + 992);

  const LogLines log;
  allocator.dump_info();
  EXPECT_EQ(log.lines().at(0),
            "2 [TAG:]\n--------- buddy info ---------\nusage rate: 78%(100/128)\n"
            "free rate: 87%(896/1024)\nmax_size_can_alloc: 512\n"
            "average split times per alloc: 2.000000(6/3)\n"
            "average merge times per free: 1.500000(3/2)\nuse system alloc rate: 0%(0/3)\n"
            "ptr_desc_map_.size() = 4\n--- info end ---\n");
  allocator.free(buffer + 768);
  // Works only if everything has been joined into one block again.
  EXPECT_EQ(allocator.alloc(1024), buffer);
}

TEST(BuddyAlloc, FreesOnlyWhatIsHandedOut) {
  char buffer[64];
  BuddyAlloc allocator;
  allocator.init_buddy_on_buffer(64, 16, buffer, 64, nullptr, false);
  allocator.alloc(32);
  allocator.free(allocator.alloc(32));
  // `buffer` is a block that is already free; `buffer + 33` lies inside one that is taken. The
  // line checked is the second, as free() logs two.
  for (char* address : {buffer, buffer + 33}) {
    const LogLines log;
    allocator.free(address);
    EXPECT_EQ(log.lines().at(1), "4 [TAG:][buddy]BuddyAlloc::free can not find info");
  }
  // The refused calls must not have put the free half on its list twice: it can be had once, and
  // then the buffer is full.
  EXPECT_EQ(allocator.alloc(32), buffer);
  EXPECT_EQ(allocator.alloc(1), nullptr);
}

TEST(BuddyAlloc, BlocksNeverOverlapAndTheHeapTakesOverWhenTheBufferIsFull) {
  BuddyAlloc allocator;
  size_t size = 32768;
  ASSERT_EQ(allocator.init(&size, 16, /*system_fallback=*/true), 0);
  churn(allocator);
  const BuddyUsage usage = allocator.usage();
  EXPECT_GT(usage.allocations.of_system, 0u);
  EXPECT_EQ(usage.frees.of_system, usage.allocations.of_system);
  // churn() has freed all its blocks, so the buffer must be one piece again.
  EXPECT_EQ(usage.largest_free, size);

  // Splitting 32768 down to 16 takes 11 new descriptors, which the pool must supply from memory it
  // already has.
  const int before = allocations();
  allocator.free(allocator.alloc(1));
  EXPECT_EQ(allocations(), before);
}

// Four allocators have smallest blocks of 16, 20, 24 and 28, together 88, and 88 * 16 is the first
// doubling that holds 1000. With six the sum is 126. A size of 128 fails because it must be more
// than 32 for each of the four.
TEST(MultiBuddyAlloc, TakesAnEvenCountAndRoundsItsSizeUp) {
  const struct {
    size_t size;
    int count, result;
    size_t total;
  } kCases[] = {
      {1000, 4, 0, 88 * 16}, {1000, 6, 0, 126 * 8}, {1000, 3, -1, 1000},
      {1000, 10, -1, 1000},  {128, 4, -2, 128},     {UINT32_MAX, 2, -3, UINT32_MAX},
  };
  for (const auto& c : kCases) {
    size_t size = c.size;
    EXPECT_EQ(MultiBuddyAlloc().init(&size, c.count, false), c.result) << c.count;
    EXPECT_EQ(size, c.total) << c.count;
  }
}

// 17 fits the 20 of the second allocator, and 100 fits 28 * 4 = 112 of the fourth. 113 is too long
// for that and goes back to the first, with 128.
TEST(MultiBuddyAlloc, ARequestGoesWhereLeastIsWasted) {
  for (const auto& [length, block] : {std::pair{17, 20}, {100, 112}, {96, 96}, {113, 128}}) {
    MultiBuddyAlloc allocator;
    size_t size = 1000;
    allocator.init(&size, 4, false);
    // The dump needs at least one free() to have anything to divide by.
    allocator.free(allocator.alloc(1));
    allocator.alloc(length);
    // 256 is the whole share of the first allocator and so the longest request.
    EXPECT_EQ(allocator.alloc(257), nullptr);
    const LogLines log;
    allocator.dump_info();
    const std::string usage = "(" + std::to_string(length) + "/" + std::to_string(block) + ")";
    EXPECT_NE(log.lines().at(0).find(usage), std::string::npos) << log.lines()[0];
  }
}

TEST(MultiBuddyAlloc, BlocksNeverOverlapAndTheHeapTakesOverWhenTheBufferIsFull) {
  for (const int count : {2, 4, 6, 8}) {
    MultiBuddyAlloc allocator;
    size_t size = 20000;
    ASSERT_EQ(allocator.init(&size, count, /*system_fallback=*/true), 0);
    // Starts after init(), which logs a line of its own.
    const LogLines log;
    churn(allocator);
    allocator.free(&size);
    EXPECT_EQ(log.lines(), std::vector<std::string>{
                               "4 [TAG:][buddy]MultiBuddyAlloc::free have no associated ptr"});
  }
}

}  // namespace
