// BuddyAlloc hands out blocks of one buffer, each the smallest block times a power of two.
//
//   size_t size = 4 << 20;
//   allocator.init(&size, 16, /*system_fallback=*/true);
//   void* text = allocator.alloc(300);  // a block of 512
//   allocator.free(text);
//
// A larger block is halved until it fits, and a freed one joins its other half, its buddy, when
// that is free too. Failures are logged and nothing throws. One thread at a time uses it.
#pragma once

#include <array>
#include <cstddef>
#include <cstdint>
#include <memory>
#include <memory_resource>
#include <unordered_map>

#include "commlib/qollib/memory/buddy/buddy_usage.h"
#include "commlib/qollib/non_copyable.h"

class BuddyAlloc : public QOL_NON_Copyable {
 public:
  static constexpr size_t kSmallestBlock = 16;
  static constexpr size_t kTooLarge = size_t{1} << 32;

  ~BuddyAlloc();

  // `size` is rounded up to a block's. With `system_fallback`, the heap gives what the buffer no
  // longer has. 0; -1 for 16 bytes or less, -2 for 4 GiB or more, -3 and -6 without memory.
  int init(size_t* size, size_t min_block, bool system_fallback);

  // The same in a buffer that stays the caller's: -3 when it is too short, -5 without memory.
  // `total` may be null.
  int init_buddy_on_buffer(size_t size, size_t min_block, void* buffer, size_t buffer_length,
                           size_t* total, bool system_fallback);

  // The buffer's blocks are gone. Those from the heap stay until free() or the destructor. Always
  // 0.
  int uninit();

  // Null without room, and for a length of 0 or above the whole buffer's.
  void* alloc(size_t length);

  // What is not handed out, or no longer, changes nothing.
  void free(void* address);

  // The smallest block that holds `size`: `min_block` << order. 0, -1 for nothing, -2 for too much.
  static int count_total_size(size_t size, size_t min_block, int* order, size_t* total);
  int get_next_order_and_power(size_t length, int* order, size_t* block_size) const;

  BuddyUsage usage() const;
  void dump_info() const;  // at DEBUG, once blocks have come and gone

 private:
  static constexpr int kFromSystem = -1;

  struct BuddyBufDesc {
    char* address = nullptr;
    int order = kFromSystem;
    size_t requested = 0;  // 0 while the block is free
    BuddyBufDesc* previous = nullptr;
    BuddyBufDesc* next = nullptr;
  };

  int plan(const char* caller, size_t size, size_t min_block, bool system_fallback);
  bool begin_on(char* buffer);
  size_t block_size(int order) const { return min_block_ << order; }
  BuddyBufDesc* add_desc(char* address, int order);
  void link(BuddyBufDesc& block);
  void unlink(BuddyBufDesc& block);
  void* alloc_from_system(size_t length);
  bool split(int order);
  BuddyBufDesc* find_free_buddy(const BuddyBufDesc& block);
  uint32_t merge(BuddyBufDesc* block);

  std::unique_ptr<char[]> own_buffer_;
  char* buffer_ = nullptr;
  size_t min_block_ = kSmallestBlock;
  int top_order_ = 0;
  bool system_fallback_ = false;
  BuddyUsage usage_;

  // Every block has a descriptor, free or not. The pool keeps them for reuse, so that the heap is
  // left alone once the allocator is warm.
  std::pmr::unsynchronized_pool_resource desc_pool_;
  std::pmr::unordered_map<const void*, BuddyBufDesc> ptr_desc_map_{&desc_pool_};
  std::array<BuddyBufDesc*, 32> free_lists_{};  // by order; last in, first out
};
