// MultiBuddyAlloc: 2, 4, 6 or 8 buddy allocators whose smallest blocks differ in size. With four
// allocators, these blocks have 16, 20, 24 and 28 bytes. A request goes to an allocator whose
// block fits it well, so that little memory is wasted.
//
// Its blocks are not aligned, so they are only for bytes. Otherwise it is used like a BuddyAlloc.
#pragma once

#include <cstddef>
#include <memory>
#include <unordered_map>
#include <vector>

#include "commlib/qollib/memory/buddy/buddy_alloc.h"

class MultiBuddyAlloc : public QOL_NON_Copyable {
 public:
  // Rounds `size` up, and makes `count` allocators that share a buffer of that size. Returns 0; -1
  // if `count` is not 2, 4, 6 or 8, -2 if `size` is 32 bytes for each allocator or less, -3 if the
  // rounded size is 4 GiB or more, and -1, -4 or -5 if there is not enough memory.
  int init(size_t* size, int count, bool system_fallback);
  void uninit();

  // Returns null if there is no room, or if `length` is 0 or more than the first allocator's part
  // of the buffer.
  void* alloc(size_t length);
  void free(void* address);

  // Sets `total` to the size that init() rounds `size` up to. Returns 0, or -1 if init() would
  // refuse the arguments. A size of exactly 32 bytes for each allocator is accepted here only.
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
