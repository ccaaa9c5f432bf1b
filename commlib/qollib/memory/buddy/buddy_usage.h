// BuddyUsage: how much of a buddy allocator's buffer is in use, and how much work its calls were.
#pragma once

#include <cstddef>
#include <cstdint>
#include <string>

struct BuddyUsage {
  struct Tally {
    // Before one of the three numbers overflows, all of them start at 0 again, so that their ratios
    // stay true.
    void count(uint32_t more_steps, bool system);

    uint32_t calls = 0;
    uint32_t steps = 0;      // splits, or merges
    uint32_t of_system = 0;  // calls for blocks from the heap
  };

  // Returns lines for the log. Call it only if has_ratios() is true: the text divides by these
  // numbers.
  std::string text() const;
  bool has_ratios() const { return in_blocks && allocations.calls && frees.calls; }

  // In bytes of the buffer.
  size_t total = 0;
  size_t requested = 0;
  size_t in_blocks = 0;  // in the blocks that are handed out: the requested bytes, rounded up
  size_t largest_free = 0;

  Tally allocations;
  Tally frees;
};
