// BuddyAlloc hands out blocks of one buffer. The size of a block is that of the smallest block,
// times a power of two.
//
//   size_t size = 4 << 20;
//   allocator.init(&size, 16, /*system_fallback=*/true);
//   void* text = allocator.alloc(300);  // a block of 512
//   allocator.free(text);
//
// alloc() takes a free block and halves it until a half is as small as it can be for the request.
// free() joins the block with its other half, its buddy, if that is free, too. Nothing throws.
// Failures are logged, unless the buffer just has no room. Only one thread at a time may use an
// allocator.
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

  // Gives up the old buffer. Then rounds `size` up to the size of a block, and makes a buffer of
  // that size. `min_block` is the size of the smallest blocks: at least 16 is used. With
  // `system_fallback`, alloc() takes memory from the heap when the buffer has no room. Returns 0;
  // -1 if `size` is 16 or less, -2 if the rounded size is 4 GiB or more, -3 or -6 if there is not
  // enough memory.
  int init(size_t* size, size_t min_block, bool system_fallback);

  // Like init(), but in a buffer of the caller, which is never freed here. `total` gets the rounded
  // size, and may be null. Returns -3 if the buffer is too short, and -5 if there is not enough
  // memory.
  int init_buddy_on_buffer(size_t size, size_t min_block, void* buffer, size_t buffer_length,
                           size_t* total, bool system_fallback);

  // Gives up the buffer with all its blocks. Blocks from the heap stay until free() or the
  // destructor. Always returns 0.
  int uninit();

  // Returns null if there is no room, or if `length` is 0 or more than the whole buffer.
  void* alloc(size_t length);

  // Does nothing but log an error if alloc() never returned this address, or if it was freed
  // already.
  void free(void* address);

  // Finds the smallest block that holds `size` bytes: `total` = `min_block` << `order`. Returns 0;
  // -1 if a size is 0 or a pointer is null, -2 if the block would have 4 GiB or more.
  static int count_total_size(size_t size, size_t min_block, int* order, size_t* total);
  // Finds the smallest block of this allocator that holds `length` bytes. Returns the same results,
  // and also -2 if `length` is more than the whole buffer.
  int get_next_order_and_power(size_t length, int* order, size_t* block_size) const;

  BuddyUsage usage() const;
  void dump_info() const;  // logs the usage if BuddyUsage::has_ratios()

 private:
  static constexpr int kFromSystem = -1;  // the order of a block from the heap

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

  // Every block has a descriptor, also while it is free. The pool reuses the memory of old
  // descriptors, so that an allocator that has been in use for a while takes none from the heap.
  std::pmr::unsynchronized_pool_resource desc_pool_;
  std::pmr::unordered_map<const void*, BuddyBufDesc> ptr_desc_map_{&desc_pool_};
  // The free blocks of each order. The block that was freed last comes first.
  std::array<BuddyBufDesc*, 32> free_lists_{};
};
