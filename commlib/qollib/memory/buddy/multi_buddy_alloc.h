// MultiBuddyAlloc: 2, 4, 6 or 8 buddy allocators whose smallest blocks are staggered (16, 20, 24
// and 28 bytes for four), so that a request goes where least is wasted.
//
// Its blocks are for bytes: they are not aligned. Otherwise it is used as a BuddyAlloc is.
#pragma once

#include <cstddef>
#include <memory>
#include <unordered_map>
#include <vector>

#include "commlib/qollib/memory/buddy/buddy_alloc.h"

class MultiBuddyAlloc : public QOL_NON_Copyable {
 public:
  // `size` is rounded up. 0; -1 for another count, -2 for 32 bytes an allocator or less, -3 for
  // 4 GiB or more, -4 and -5 without memory.
  int init(size_t* size, int count, bool system_fallback);
  void uninit();

  // Null without room, and for a length of 0 or above the first allocator's whole buffer.
  void* alloc(size_t length);
  void free(void* address);

  // What init() makes of a size. 0 or -1.
  static int count_total_size(size_t size, int count, size_t* total);

  void dump_info() const;

 private:
  int make_allocators(size_t total, int count);
  size_t best_allocator(size_t length, int order, size_t block_size) const;
  void* alloc_from_system(size_t length);

  std::unique_ptr<char[]> buffer_;
  std::vector<BuddyAlloc> allocators_;
  size_t longest_request_ = 0;
  bool system_fallback_ = false;
  std::unordered_map<const void*, BuddyAlloc*> ptr_buddy_map_;
  std::unordered_map<const void*, std::unique_ptr<char[]>> ptr_system_map_;
  BuddyUsage::Tally allocations_;
  BuddyUsage::Tally frees_;
};
