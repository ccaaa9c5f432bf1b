/*
 * Manages one buffer as blocks that are halved on demand and joined again when freed. The map has
 * a descriptor for each block, found by address, and the free ones are also linked into a list for
 * their order. Setting up runs through plan(), which works out the sizes, and begin_on(), which
 * makes the whole buffer one free block. From then on alloc() splits downwards and free() merges
 * upwards, and both keep the map, the lists and the usage in step.
 */
#include "commlib/qollib/memory/buddy/buddy_alloc.h"

#include <algorithm>
#include <new>

#include "commlib/qollib/log.h"

namespace {

void complain(const char* function, const char* problem) {
  QOL_LOG(QOL_LIB::kLogError, "[TAG:][buddy]BuddyAlloc::%s %s", function, problem);
}

int fail(const char* function, const char* problem, int result) {
  complain(function, problem);
  return result;
}

}  // namespace

// uninit() leaves just the descriptors of heap blocks in the map, so what remains was made with
// new[].
BuddyAlloc::~BuddyAlloc() {
  uninit();
  for (const auto& [address, block] : ptr_desc_map_) delete[] block.address;
}

int BuddyAlloc::count_total_size(size_t size, size_t min_block, int* order, size_t* total) {
  constexpr char kName[] = "count_total_size";
  if (size == 0 || min_block == 0 || !order || !total) return fail(kName, "invalid args", -1);
  int doublings = 0;
  // Stopping at kTooLarge keeps the doubling from overflowing. For 100 bytes and blocks of 20 it
  // goes 40, 80, 160: three doublings.
  for (; min_block < size && min_block < kTooLarge; min_block *= 2) ++doublings;
  if (min_block >= kTooLarge) return fail(kName, "size is too large", -2);
  *order = doublings;
  *total = min_block;
  return 0;
}

int BuddyAlloc::get_next_order_and_power(size_t length, int* order, size_t* block_size) const {
  constexpr char kName[] = "get_next_order_and_power";
  if (length == 0 || !order || !block_size) return fail(kName, "invalid args", -1);
  if (length > usage_.total) return fail(kName, "size is too large", -2);
  return count_total_size(length, min_block_, order, block_size);
}

int BuddyAlloc::init(size_t* size, size_t min_block, bool system_fallback) {
  // A null `size` is passed on as 0, which plan() refuses. `*size` changes only on success.
  if (const int result = plan("init", size ? *size : 0, min_block, system_fallback)) return result;
  own_buffer_.reset(new (std::nothrow) char[block_size(top_order_)]);
  if (!own_buffer_) return fail("init", "init_buffer failed", -3);
  if (!begin_on(own_buffer_.get())) return fail("init", "init_free_list_array failed", -6);
  *size = usage_.total;
  return 0;
}

int BuddyAlloc::init_buddy_on_buffer(size_t size, size_t min_block, void* buffer,
                                     size_t buffer_length, size_t* total, bool system_fallback) {
  constexpr char kName[] = "init_buddy_on_buffer";
  if (const int result = plan(kName, buffer ? size : 0, min_block, system_fallback)) return result;
  if (buffer_length < block_size(top_order_)) return fail(kName, "not enough ptr_len", -3);
  if (!begin_on(static_cast<char*>(buffer))) return fail("init_free_list_array", "failed", -5);
  if (total) *total = usage_.total;
  return 0;
}

// The old buffer is gone even if this fails. `usage_.total` is then 0, so alloc() refuses every
// request until a later init succeeds.
int BuddyAlloc::plan(const char* caller, size_t size, size_t min_block, bool system_fallback) {
  uninit();
  if (size <= kSmallestBlock) return fail(caller, "invalid args", -1);
  min_block_ = std::max(min_block, kSmallestBlock);
  system_fallback_ = system_fallback;
  size_t total;
  if (count_total_size(size, min_block_, &top_order_, &total) == 0) return 0;
  return fail(caller, "count_total_size failed", -2);
}

bool BuddyAlloc::begin_on(char* buffer) {
  BuddyBufDesc* whole = add_desc(buffer, top_order_);
  if (!whole) {
    uninit();
    return false;
  }
  link(*whole);
  buffer_ = buffer;
  usage_.total = block_size(top_order_);
  return true;
}

int BuddyAlloc::uninit() {
  // Heap blocks are still in the caller's hands, and free() needs their descriptors. The list
  // heads point at erased descriptors now, so they must be cleared, too.
  std::erase_if(ptr_desc_map_, [](const auto& entry) { return entry.second.order != kFromSystem; });
  free_lists_ = {};
  own_buffer_.reset();
  buffer_ = nullptr;
  usage_ = BuddyUsage();
  return 0;
}

// The lists may keep pointers to descriptors because an unordered_map doesn't move its elements
// when it grows. A new descriptor has `requested` 0, so it counts as free.
BuddyAlloc::BuddyBufDesc* BuddyAlloc::add_desc(char* address, int order) {
  try {
    return &(ptr_desc_map_[address] = {address, order});
  } catch (const std::bad_alloc&) {
    QOL_LOG(QOL_LIB::kLogError, "[TAG:][buddy] get desc obj from pool fail.");
    return nullptr;
  }
}

void BuddyAlloc::link(BuddyBufDesc& block) {
  BuddyBufDesc*& first = free_lists_[block.order];
  block.previous = nullptr;
  block.next = first;
  if (first) first->previous = &block;
  first = &block;
}

// Call it before the order of the block changes: the order tells which list head to move if the
// block is the first.
void BuddyAlloc::unlink(BuddyBufDesc& block) {
  (block.previous ? block.previous->next : free_lists_[block.order]) = block.next;
  if (block.next) block.next->previous = block.previous;
}

void* BuddyAlloc::alloc(size_t length) {
  // Without a buffer the total is 0, so this also catches calls before init.
  if (length == 0 || length > usage_.total) {
    complain("alloc", "invalid args");
    return nullptr;
  }
  int wanted = 0;
  size_t size = 0;
  get_next_order_and_power(length, &wanted, &size);
  // Looks for the smallest free block that will do. With 1024 bytes free in one piece and smallest
  // blocks of 16, a request for 300 wants order 5 and finds order 6: one split.
  int found = wanted;
  while (found <= top_order_ && !free_lists_[found]) ++found;
  if (found > top_order_) return system_fallback_ ? alloc_from_system(length) : nullptr;

  // Each split puts the upper half first on the next list down, so the next round halves that one.
  for (int order = found; order > wanted; --order) {
    if (split(order)) continue;
    complain("alloc", "split failed");
    // The block that could not be split is still first on its list. Merging it undoes the splits
    // made so far.
    BuddyBufDesc* half_done = free_lists_[order];
    unlink(*half_done);
    merge(half_done);
    return nullptr;
  }
  BuddyBufDesc& block = *free_lists_[wanted];
  unlink(block);
  block.requested = length;
  usage_.requested += length;
  usage_.in_blocks += size;
  usage_.allocations.count(found - wanted, /*system=*/false);
  return block.address;
}

void* BuddyAlloc::alloc_from_system(size_t length) {
  // `bytes` owns the memory until the descriptor exists, so a failure there leaks nothing.
  std::unique_ptr<char[]> bytes(new (std::nothrow) char[length]);
  BuddyBufDesc* block = bytes ? add_desc(bytes.get(), kFromSystem) : nullptr;
  if (!block) {
    complain("alloc", "alloc from system failed");
    return nullptr;
  }
  block->requested = length;
  usage_.allocations.count(0, /*system=*/true);
  return bytes.release();
}

// Halves the first free block of this order. The upper half becomes the first free block of the
// order below.
bool BuddyAlloc::split(int order) {
  BuddyBufDesc& lower = *free_lists_[order];
  // This is the only step that can fail, so it comes before any change to the lists.
  BuddyBufDesc* upper = add_desc(lower.address + block_size(order - 1), order - 1);
  if (!upper) return false;
  unlink(lower);
  --lower.order;
  link(lower);
  link(*upper);
  return true;
}

void BuddyAlloc::free(void* address) {
  if (!address) return complain("free", "invalid args");
  const auto found = ptr_desc_map_.find(address);
  // Free blocks keep their descriptors, so a second free() is recognized by `requested` being 0.
  if (found == ptr_desc_map_.end() || found->second.requested == 0) {
    complain("get_ptr_desc", "can not find info");
    return complain("free", "can not find info");
  }
  BuddyBufDesc& block = found->second;
  if (block.order == kFromSystem) {
    delete[] block.address;
    ptr_desc_map_.erase(found);
    usage_.frees.count(0, /*system=*/true);
    return;
  }
  usage_.requested -= block.requested;
  // This must come before merge(), which raises the order and may erase this very descriptor.
  // Don't use `block` after it.
  usage_.in_blocks -= block_size(block.order);
  block.requested = 0;
  usage_.frees.count(merge(&block), /*system=*/false);
}

BuddyAlloc::BuddyBufDesc* BuddyAlloc::find_free_buddy(const BuddyBufDesc& block) {
  if (block.order == top_order_) return nullptr;
  const size_t size = block_size(block.order);
  // Buddies differ in the last bit of the index. With blocks of 16, offset 992 has index 62, and
  // its buddy is 63, at 1008.
  const size_t index = static_cast<size_t>(block.address - buffer_) / size;
  // A block always begins at the buddy's address: the buddy itself, or its first part if it is
  // split.
  BuddyBufDesc& other = ptr_desc_map_.find(buffer_ + (index ^ 1) * size)->second;
  // A lower order means that the buddy is split, so some part of it may be in use.
  return other.order == block.order && other.requested == 0 ? &other : nullptr;
}

// Joins a block that has just become free with its buddy as long as that is free, too, and puts the
// result on its free list. Returns how often the block was joined.
uint32_t BuddyAlloc::merge(BuddyBufDesc* block) {
  uint32_t merges = 0;
  for (; BuddyBufDesc* buddy = find_free_buddy(*block); ++merges) {
    unlink(*buddy);
    // The joined block begins at the lower address, so that descriptor lives on and the upper one
    // is erased.
    if (buddy->address < block->address) std::swap(block, buddy);
    ptr_desc_map_.erase(buddy->address);
    ++block->order;
  }
  link(*block);
  return merges;
}

BuddyUsage BuddyAlloc::usage() const {
  BuddyUsage usage = usage_;
  // Goes upwards, so the last list that isn't empty gives the largest block.
  for (int order = 0; order <= top_order_; ++order) {
    if (free_lists_[order]) usage.largest_free = block_size(order);
  }
  return usage;
}

void BuddyAlloc::dump_info() const {
  if (!usage_.has_ratios()) return;
  QOL_LOG(
      QOL_LIB::kLogDebug,
      "[TAG:]\n--------- buddy info ---------\n%sptr_desc_map_.size() = %zu\n--- info end ---\n",
      usage().text().c_str(), ptr_desc_map_.size());
}
