/*
 * Counts the work of allocator calls and turns the numbers into text for the log. count() keeps
 * the tallies from wrapping, and text() derives percentages, rounded down, and average steps from
 * them.
 */
#include "commlib/qollib/memory/buddy/buddy_usage.h"

#include <cstdio>

namespace {

size_t percent(size_t part, size_t whole) { return part * 100 / whole; }

double steps_per_call(const BuddyUsage::Tally& tally) {
  // Blocks from the heap are never split or merged, so they would distort the average.
  const uint32_t in_buffer = tally.calls - tally.of_system;
  return in_buffer == 0 ? 0 : static_cast<double>(tally.steps) / in_buffer;
}

}  // namespace

void BuddyUsage::Tally::count(uint32_t more_steps, bool system) {
  // Tested before adding, so nothing wraps. The call that triggers the reset is not counted
  // itself. `of_system` can't exceed `calls` and needs no test.
  if (calls == UINT32_MAX || more_steps >= UINT32_MAX - steps) {
    *this = Tally();
    return;
  }
  ++calls;
  steps += more_steps;
  of_system += system;
}

std::string BuddyUsage::text() const {
  char lines[512];
  snprintf(lines, sizeof(lines),
           "usage rate: %zu%%(%zu/%zu)\n"
           "free rate: %zu%%(%zu/%zu)\n"
           "max_size_can_alloc: %zu\n"
           "average split times per alloc: %f(%u/%u)\n"
           "average merge times per free: %f(%u/%u)\n"
           "use system alloc rate: %zu%%(%u/%u)\n",
           percent(requested, in_blocks), requested, in_blocks, percent(total - in_blocks, total),
           total - in_blocks, total, largest_free, steps_per_call(allocations), allocations.steps,
           allocations.calls, steps_per_call(frees), frees.steps, frees.calls,
           percent(allocations.of_system, allocations.calls), allocations.of_system,
           allocations.calls);
  return lines;
}
