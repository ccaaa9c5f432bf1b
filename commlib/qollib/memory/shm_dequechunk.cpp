// The side that pushes moves only the end position, and the side that pops moves only the begin
// position. Each side stores its position after it has written or read the frame's bytes. As soon
// as the other side sees the new position, it may use these bytes. A side that still sees an old
// position does no harm: a push finds less room than there is, or a pop finds fewer frames.
#include "commlib/qollib/memory/shm_dequechunk.h"

#include <algorithm>
#include <atomic>
#include <cstring>

#include "commlib/qollib/log.h"

namespace QOL_LIB {
namespace {

constexpr char kLogName[] = "QOL_LIB::shm_dequechunk::pop_front";
constexpr uint32_t kLengthBytes = sizeof(uint32_t);

uint64_t load(uint64_t& position) {
  return std::atomic_ref(position).load(std::memory_order_acquire);
}
void store(uint64_t& position, uint64_t value) {
  std::atomic_ref(position).store(value, std::memory_order_release);
}

}  // namespace

std::unique_ptr<shm_dequechunk> shm_dequechunk::initialize(size_t capacity, size_t max_node_len,
                                                           void* block, bool restore,
                                                           bool single_thread) {
  if (capacity < kLeastCapacity) return nullptr;
  // If a position were not aligned, another thread could read it half written.
  if (reinterpret_cast<uintptr_t>(block) % alignof(Header) != 0) return nullptr;

  auto* header = static_cast<Header*>(block);
  const Header wanted = {alloc_size(capacity), capacity + kGap, max_node_len, 0, 0};
  if (restore && memcmp(header, &wanted, offsetof(Header, deque_begin_)) != 0) return nullptr;

  std::unique_ptr<shm_dequechunk> queue(
      new shm_dequechunk(header, capacity, max_node_len, single_thread));
  if (restore) {
    if (!queue->used_bytes(load(header->deque_begin_), load(header->deque_end_))) return nullptr;
  } else {
    *header = wanted;
    queue->clear();
  }
  return queue;
}

shm_dequechunk::shm_dequechunk(Header* header, size_t capacity, size_t max_node_len,
                               bool single_thread)
    : header_(header),
      ring_(reinterpret_cast<char*>(header + 1)),
      ring_size_(capacity + kGap),
      longest_frame_(static_cast<uint32_t>(std::min<size_t>(max_node_len, kLongestFrame))),
      owner_(single_thread ? std::this_thread::get_id() : std::thread::id()) {}

bool shm_dequechunk::push_back_frame(const void* frame) {
  if (!called_by_owner()) return false;
  uint32_t length;
  memcpy(&length, frame, kLengthBytes);
  if (length <= kLengthBytes || length > longest_frame_) return false;

  const uint64_t end = load(header_->deque_end_);
  const auto used = used_bytes(load(header_->deque_begin_), end);
  if (!used || length > capacity() - *used) return false;

  const uint64_t first_piece = std::min<uint64_t>(length, ring_size_ - end);
  memcpy(ring_ + end, frame, first_piece);
  memcpy(ring_, static_cast<const char*>(frame) + first_piece, length - first_piece);
  store(header_->deque_end_, end + length < ring_size_ ? end + length : length - first_piece);
  return true;
}

bool shm_dequechunk::pop_front(void* buffer) {
  const auto oldest = front();
  if (!oldest) return false;
  copy(*oldest, buffer);
  remove(*oldest);
  return true;
}

bool shm_dequechunk::read_front(void* buffer) {
  const auto oldest = front();
  if (oldest) copy(*oldest, buffer);
  return oldest.has_value();
}

bool shm_dequechunk::discard_front() {
  const auto oldest = front();
  if (oldest) remove(*oldest);
  return oldest.has_value();
}

bool shm_dequechunk::front_frame(const void** frame) {
  const auto oldest = front();
  if (!oldest) return false;
  if (oldest->begin + oldest->length <= ring_size_) {
    *frame = ring_ + oldest->begin;
    return true;
  }
  if (!split_frame_) split_frame_ = new_frame_buffer(longest_frame_);
  copy(*oldest, split_frame_.get());
  *frame = split_frame_.get();
  return true;
}

uint32_t shm_dequechunk::front_frame_len() {
  const auto oldest = front();
  return oldest ? oldest->length : 0;
}

std::unique_ptr<char[]> shm_dequechunk::pop_front_alloc() {
  const auto oldest = front();
  if (!oldest) return nullptr;
  auto buffer = copy_to_new_buffer(*oldest);
  remove(*oldest);
  return buffer;
}

std::unique_ptr<char[]> shm_dequechunk::read_front_alloc() {
  const auto oldest = front();
  return oldest ? copy_to_new_buffer(*oldest) : nullptr;
}

std::unique_ptr<char[]> shm_dequechunk::new_frame_buffer(uint32_t size) {
  size = std::max(size, kLengthBytes);
  std::unique_ptr<char[]> buffer(new char[size]);
  memcpy(buffer.get(), &size, kLengthBytes);
  return buffer;
}

uint64_t shm_dequechunk::free_bytes() const {
  const auto used = used_bytes(load(header_->deque_begin_), load(header_->deque_end_));
  return used ? capacity() - *used : 0;
}

void shm_dequechunk::get_positions(uint64_t* begin, uint64_t* end) const {
  *begin = load(header_->deque_begin_);
  *end = load(header_->deque_end_);
}

void shm_dequechunk::clear() {
  store(header_->deque_begin_, 0);
  store(header_->deque_end_, 0);
  memset(ring_, 0, ring_size_);
}

// Returns nothing if the positions are impossible.
std::optional<uint64_t> shm_dequechunk::used_bytes(uint64_t begin, uint64_t end) const {
  if (begin > ring_size_ || end >= ring_size_) return std::nullopt;
  const uint64_t used = begin <= end ? end - begin : end + ring_size_ - begin;
  if (used > capacity()) return std::nullopt;
  return used;
}

// Returns the oldest frame, after checking that all its bytes are in use. If they can't be, drops
// all frames and returns nothing.
std::optional<shm_dequechunk::Front> shm_dequechunk::front() {
  if (!called_by_owner()) return std::nullopt;
  uint64_t begin = load(header_->deque_begin_);
  const auto used = used_bytes(begin, load(header_->deque_end_));
  if (!used) {
    QOL_LOG(kLogError, "[TAG:][%s] 1 deque_begin_:%zu size_of_deque_:%zu", kLogName, begin,
            ring_size_);
    drop_damaged_frames();
    return std::nullopt;
  }
  if (*used == 0) return std::nullopt;

  if (begin == ring_size_) begin = 0;
  uint32_t length;
  read_ring(begin, kLengthBytes, &length);
  if (length <= kLengthBytes) {
    QOL_LOG(kLogError, "[TAG:][%s] tmplen:%zu", kLogName, size_t{length});
    drop_damaged_frames();
    return std::nullopt;
  }
  if (length > longest_frame_ || length > *used) {
    QOL_LOG(kLogError, "[TAG:][%s] tmplen too long:%zu", kLogName, size_t{length});
    drop_damaged_frames();
    return std::nullopt;
  }
  return Front{begin, length};
}

void shm_dequechunk::read_ring(uint64_t begin, uint32_t length, void* buffer) const {
  const uint64_t first_piece = std::min<uint64_t>(length, ring_size_ - begin);
  memcpy(buffer, ring_ + begin, first_piece);
  memcpy(static_cast<char*>(buffer) + first_piece, ring_, length - first_piece);
}

void shm_dequechunk::copy(const Front& front, void* buffer) const {
  read_ring(front.begin, front.length, buffer);
  // Another process may have changed the length in the ring since it was checked.
  memcpy(buffer, &front.length, kLengthBytes);
}

std::unique_ptr<char[]> shm_dequechunk::copy_to_new_buffer(const Front& front) const {
  auto buffer = new_frame_buffer(front.length);
  copy(front, buffer.get());
  return buffer;
}

void shm_dequechunk::remove(const Front& front) {
  const uint64_t next = front.begin + front.length;
  // Unlike the end, the beginning may be the ring's size: front() takes that for 0.
  store(header_->deque_begin_, next <= ring_size_ ? next : next - ring_size_);
}

void shm_dequechunk::drop_damaged_frames() {
  // Usually only the side that pushes may move the end. But while the end is out of range, every
  // push fails, so nobody else moves it.
  if (load(header_->deque_end_) >= ring_size_) store(header_->deque_end_, 0);
  store(header_->deque_begin_, load(header_->deque_end_));
}

bool shm_dequechunk::called_by_owner() const {
  if (owner_ == std::thread::id() || owner_ == std::this_thread::get_id()) return true;
  QOL_LOG_LIMITED(kLogError, "[TAG:][%s] called by a thread that does not own the queue", kLogName);
  return false;
}

}  // namespace QOL_LIB
