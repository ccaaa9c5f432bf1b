// BuddyUsage: how well a buddy allocator's buffer is used, and how much work that has been.
#pragma once

#include <cstddef>
#include <cstdint>
#include <string>

struct BuddyUsage {
  struct Tally {
    // Before a number overflows all three begin anew, so that their ratios stay true.
    void count(uint32_t more_steps, bool system);

    uint32_t calls = 0;
    uint32_t steps = 0;      // splits, or merges
    uint32_t of_system = 0;  // calls that were about the heap's blocks
  };

  bool is_worth_telling() const { return in_blocks && allocations.calls && frees.calls; }
  std::string text() const;  // lines for the log, where it is worth telling

  // Bytes of the buffer.
  size_t total = 0;
  size_t requested = 0;
  size_t in_blocks = 0;  // that hold what was requested
  size_t largest_free = 0;

  Tally allocations;
  Tally frees;
};
