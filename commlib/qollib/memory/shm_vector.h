// shm_vector<T>: a vector of a fixed capacity inside one block of memory.
//
//   auto items = shm_vector<Item>::initialize(1000, block, /*restore=*/false);
//   items->push_back(item);
//
// The object doesn't own the block. One process changes the vector. During a push_back() into a
// vector that isn't full, others may read it. If they read it during any other change, as a
// monitoring agent may, they can get old and new elements mixed. The number of elements stands in
// the block, where it may be damaged: more elements than the capacity are never read.
#pragma once

#include <algorithm>
#include <atomic>
#include <cstddef>
#include <cstdint>
#include <optional>
#include <span>
#include <type_traits>

namespace QOL_LIB {

template <typename T>
class shm_vector {
  static_assert(std::is_trivially_copyable_v<T>);

 public:
  static constexpr size_t alloc_size(size_t capacity) {
    return sizeof(Header) + capacity * sizeof(T);
  }

  // Makes an empty vector in `block`, which must be aligned to 8 bytes. With `restore`, takes over
  // the vector that stands there, and returns nothing if there is none of this capacity.
  static std::optional<shm_vector> initialize(size_t capacity, void* block, bool restore) {
    auto* header = static_cast<Header*>(block);
    if (!restore) *header = {alloc_size(capacity), capacity, 0};
    if (header->area_size != alloc_size(capacity) || header->capacity != capacity ||
        header->count > capacity) {
      return std::nullopt;
    }
    return shm_vector(header, capacity);
  }

  size_t capacity() const { return capacity_; }
  size_t size() const {
    return std::min(std::atomic_ref(header_->count).load(std::memory_order_acquire), capacity_);
  }
  bool full() const { return size() == capacity_; }

  // `position` may be at or above size(), but must be below the capacity.
  T& operator[](size_t position) const { return data()[position]; }
  std::span<T> elements() const { return {data(), size()}; }

  // The caller makes sure that there is room: push_back() into a full vector replaces the last
  // element, and assign() and resize() would write past the block. Other processes see the new size
  // only after the elements are written.
  void push_back(const T& element) {
    const size_t count = std::min(size(), capacity_ - 1);
    data()[count] = element;
    set_size(count + 1);
  }
  void assign(std::span<const T> elements) {
    std::ranges::copy(elements, data());
    resize_written(elements.size());
  }

  // New elements are T(). The places of removed elements are set to T(), too.
  void resize(size_t count) {
    for (size_t position = size(); position < count; ++position) data()[position] = T();
    resize_written(count);
  }

 private:
  struct Header {
    uint64_t area_size;
    uint64_t capacity;
    uint64_t count;
  };

  shm_vector(Header* header, size_t capacity) : header_(header), capacity_(capacity) {}

  T* data() const { return reinterpret_cast<T*>(header_ + 1); }
  void set_size(size_t count) {
    std::atomic_ref(header_->count).store(count, std::memory_order_release);
  }
  // Sets the size after all elements below `count` have been written.
  void resize_written(size_t count) {
    const size_t before = size();
    set_size(count);
    for (size_t position = count; position < before; ++position) data()[position] = T();
  }

  Header* header_;
  uint64_t capacity_;
};

}  // namespace QOL_LIB
