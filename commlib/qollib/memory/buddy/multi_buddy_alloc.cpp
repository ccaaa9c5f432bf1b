#include "commlib/qollib/memory/buddy/multi_buddy_alloc.h"

#include <algorithm>
#include <new>

#include "commlib/qollib/log.h"

namespace {

constexpr size_t kSmallest = BuddyAlloc::kSmallestBlock;
constexpr size_t kLeastShare = 32;  // of the buffer, for each allocator
constexpr size_t kGap = 4;          // unused bytes behind each share: a slight overrun does no harm

int fail(const char* what, int result = -1) {
  QOL_LOG(QOL_LIB::kLogError, "[TAG:][buddy]MultiBuddyAlloc::%s", what);
  return result;
}

bool is_count(int count) { return count >= 2 && count <= 8 && count % 2 == 0; }

// By how many bytes the smallest blocks differ from one allocator to the next.
size_t stagger(size_t count) { return kSmallest / count; }

// The size of the smallest blocks of all allocators together.
size_t smallest_blocks(size_t count) {
  return count * kSmallest + stagger(count) * count * (count - 1) / 2;
}

}  // namespace

int MultiBuddyAlloc::count_total_size(size_t size, int count, size_t* total) {
  if (!is_count(count) || size < count * kLeastShare) return fail("count_total_size invalid args");
  int order;
  if (BuddyAlloc::count_total_size(size, smallest_blocks(count), &order, total) != 0) {
    return fail("count_total_size order > MULTIBUDDY_TAOTAL_SIZE_MAX_INDEX");
  }
  QOL_LOG(QOL_LIB::kLogDebug, "[TAG:][buddy]MultiBuddyAlloc::count_total_size need_size: %zu",
          *total);
  return 0;
}

int MultiBuddyAlloc::init(size_t* size, int count, bool system_fallback) {
  if (!size || !is_count(count)) return fail("init invalid args");
  if (*size <= count * kLeastShare) return fail("init not enough space for multi-buddy system", -2);
  uninit();
  size_t total = 0;
  if (count_total_size(*size, count, &total) != 0) return fail("init count_total_size failed", -3);
  if (const int result = make_allocators(total, count)) {
    uninit();
    return result;
  }
  system_fallback_ = system_fallback;
  *size = total;
  return 0;
}

int MultiBuddyAlloc::make_allocators(size_t total, int count) {
  buffer_.reset(new (std::nothrow) char[total + count * kGap]);
  if (!buffer_) return fail("init new unsigned char not enough memory", -4);
  try {
    allocators_ = std::vector<BuddyAlloc>(count);
  } catch (const std::bad_alloc&) {
    return fail("init new BuddyAlloc() not enough memory", -5);
  }
  const size_t blocks = total / smallest_blocks(count);
  char* next = buffer_.get();
  size_t min_block = kSmallest;
  for (BuddyAlloc& allocator : allocators_) {
    const size_t share = min_block * blocks;
    if (allocator.init_buddy_on_buffer(share, min_block, next, share, nullptr, false) != 0) {
      return fail("init init_buddy_on_buffer failed");
    }
    next += share + kGap;
    min_block += stagger(count);
  }
  longest_request_ = kSmallest * blocks;
  return 0;
}

void MultiBuddyAlloc::uninit() {
  ptr_buddy_map_.clear();
  allocators_.clear();
  buffer_.reset();
  longest_request_ = 0;
  allocations_ = frees_ = {};
}

// Returns the index of the allocator that is asked first for `length` bytes. The allocator with
// index 0 would take a block of `block_size` bytes, which is of the order `order`.
size_t MultiBuddyAlloc::best_allocator(size_t length, int order, size_t block_size) const {
  const size_t count = allocators_.size();
  if (order == 0) return length % count;  // the smallest blocks do: spread the requests
  // One order below, the blocks grow by `step` from one allocator to the next. Take the first
  // allocator where such a block is long enough. If there is none, the block of `block_size` bytes
  // fits best, and `% count` leads back to index 0. Only with six allocators, it may lead to 1 or
  // 2, whose blocks are up to a quarter larger: 16 can't be divided by 6.
  const size_t step = stagger(count) << (order - 1);
  return (length - block_size / 2 + step - 1) / step % count;
}

void* MultiBuddyAlloc::alloc(size_t length) {
  if (allocators_.empty() || length > longest_request_) return nullptr;
  int order;
  size_t block_size;
  if (allocators_[0].get_next_order_and_power(length, &order, &block_size) != 0) {
    fail("alloc get_next_order_and_power error");
    return nullptr;
  }
  const size_t best = best_allocator(length, order, block_size);
  for (size_t i = 0; i < allocators_.size(); ++i) {
    BuddyAlloc& allocator = allocators_[(best + i) % allocators_.size()];
    void* block = allocator.alloc(length);
    if (!block) continue;
    try {
      ptr_buddy_map_[block] = &allocator;
    } catch (const std::bad_alloc&) {
      allocator.free(block);
      return nullptr;
    }
    allocations_.count(0, /*system=*/false);
    return block;
  }
  return system_fallback_ ? alloc_from_system(length) : nullptr;
}

void* MultiBuddyAlloc::alloc_from_system(size_t length) try {
  auto bytes = std::make_unique_for_overwrite<char[]>(length);
  void* block = bytes.get();
  ptr_system_map_[block] = std::move(bytes);
  allocations_.count(0, /*system=*/true);
  return block;
} catch (const std::bad_alloc&) {
  return nullptr;
}

void MultiBuddyAlloc::free(void* address) {
  if (!address) return;
  if (const auto entry = ptr_buddy_map_.extract(address)) {
    entry.mapped()->free(address);
    frees_.count(0, /*system=*/false);
  } else if (ptr_system_map_.erase(address) > 0) {
    frees_.count(0, /*system=*/true);
  } else {
    fail("free have no associated ptr");
  }
}

void MultiBuddyAlloc::dump_info() const {
  BuddyUsage sum{.allocations = allocations_, .frees = frees_};
  for (const BuddyAlloc& allocator : allocators_) {
    const BuddyUsage usage = allocator.usage();
    sum.total += usage.total;
    sum.requested += usage.requested;
    sum.in_blocks += usage.in_blocks;
    sum.largest_free = std::max(sum.largest_free, usage.largest_free);
    sum.allocations.steps += usage.allocations.steps;
    sum.frees.steps += usage.frees.steps;
  }
  if (!sum.has_ratios() || allocations_.calls == allocations_.of_system ||
      frees_.calls == frees_.of_system) {
    return;
  }
  QOL_LOG(QOL_LIB::kLogDebug,
          "[TAG:]\n--------- multibuddy info ---------\n%sptr_buddy_map_.size() = %zu\n"
          "ptr_system_map_.size() = %zu\n--- multibuddy info end ---\n",
          sum.text().c_str(), ptr_buddy_map_.size(), ptr_system_map_.size());
}
