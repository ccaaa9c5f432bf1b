// shm_dequechunk: a first-in-first-out queue of frames inside one block of memory.
//
//   std::vector<uint64_t> block(shm_dequechunk::alloc_size(capacity) / 8 + 1);
//   auto queue = shm_dequechunk::initialize(capacity, 4096, block.data());
//   queue->push_back_frame(frame);                  // false when it has no room
//   while (queue->pop_front(buffer)) handle(buffer);
//
// A frame begins with its length: four bytes in host order, which are counted as well. The
// positions of the frames stand in the block, so another process, or this one after a restart, goes
// on where the last user stopped. The object doesn't own the block: the caller frees it, after the
// object is destroyed.
//
// One thread may push while one other thread pops, without any lock. If several threads push, they
// need a lock among themselves, and so do several threads that pop.
//
// Another process may write anything into the block, so each frame is checked before it is read. If
// a length or a position is impossible, the queue drops all its frames.
#pragma once

#include <cstddef>
#include <cstdint>
#include <memory>
#include <optional>
#include <thread>

namespace QOL_LIB {

class shm_dequechunk {
 public:
  // No queue takes a longer frame, even if its `max_node_len` is higher.
  static constexpr uint32_t kLongestFrame = 0xFFFF;

  // A smaller queue would hardly hold a frame, so such a capacity is taken for a mistake.
  static constexpr size_t kLeastCapacity = 25;

  // alloc_size returns the size of the block that a queue for `capacity` bytes of frames needs.
  // deque_size_of returns the capacity of the queue that fits into a block of that size.
  static constexpr size_t alloc_size(size_t capacity) { return capacity + kOverhead; }
  static constexpr size_t deque_size_of(size_t block_size) {
    return block_size < kOverhead ? 0 : block_size - kOverhead;
  }

  // Makes an empty queue in `block`, which takes frames of up to `max_node_len` bytes. Or, with
  // `restore`, takes over the queue that stands there, with its frames. Returns null if the
  // capacity is below kLeastCapacity, if the block is not aligned to 8 bytes, or if no queue with
  // this capacity and this `max_node_len` stands there. With `single_thread`, only the calling
  // thread may push and pop.
  static std::unique_ptr<shm_dequechunk> initialize(size_t capacity, size_t max_node_len,
                                                    void* block, bool restore = false,
                                                    bool single_thread = false);

  // Returns false, and changes nothing, if the queue has no room for the frame or doesn't take
  // frames of its length.
  bool push_back_frame(const void* frame);

  // Each of these returns false if the queue is empty. `buffer` must have room for the longest
  // frame that the queue takes.
  bool pop_front(void* buffer);
  bool read_front(void* buffer);
  bool discard_front();

  // Sets `frame` to the oldest frame, which stays in the queue. The pointer is good until the next
  // call that reads from the queue. If other processes write the block, use `pop_front` instead:
  // they can still change the frame that the pointer leads to.
  bool front_frame(const void** frame);

  // Returns the length of the oldest frame, or 0 if the queue is empty. Other processes can still
  // change that length, so never choose the size of a buffer by it.
  uint32_t front_frame_len();

  // Like `pop_front` and `read_front`, but the frame comes in a new buffer of the frame's length.
  // Null if the queue is empty.
  std::unique_ptr<char[]> pop_front_alloc();
  std::unique_ptr<char[]> read_front_alloc();

  // Returns a buffer of at least 4 bytes, which begins with its own size, as a frame does.
  static std::unique_ptr<char[]> new_frame_buffer(uint32_t size);

  // Frees a buffer of the three functions above, after the caller has called release() on its
  // pointer.
  static void free_frame_buffer(char* buffer) { delete[] buffer; }

  bool empty() const { return free_bytes() == capacity(); }
  bool full() const { return free_bytes() == 0; }
  uint64_t free_bytes() const;
  void get_positions(uint64_t* begin, uint64_t* end) const;

  // Drops all frames and sets their bytes to 0. Nobody else may use the queue at the same time.
  void clear();

 private:
  // The beginning of the block. The ring, which holds the frames, follows without a gap.
  struct Header {
    uint64_t total_size_;
    uint64_t size_of_deque_;
    uint64_t max_node_len_;
    uint64_t deque_begin_;  // written by the side that pops; may be the ring's size, which means 0
    uint64_t deque_end_;    // written by the side that pushes
  };
  // These bytes of the ring stay free, so that equal positions always mean "empty".
  static constexpr size_t kGap = 8;
  static constexpr size_t kOverhead = sizeof(Header) + kGap;

  struct Front {
    uint64_t begin;
    uint32_t length;
  };

  shm_dequechunk(Header* header, size_t capacity, size_t max_node_len, bool single_thread);

  uint64_t capacity() const { return ring_size_ - kGap; }
  std::optional<uint64_t> used_bytes(uint64_t begin, uint64_t end) const;
  std::optional<Front> front();
  void read_ring(uint64_t begin, uint32_t length, void* buffer) const;
  void copy(const Front& front, void* buffer) const;
  std::unique_ptr<char[]> copy_to_new_buffer(const Front& front) const;
  void remove(const Front& front);
  void drop_damaged_frames();
  bool called_by_owner() const;

  Header* const header_;
  char* const ring_;
  // Copies of values in the header, which other processes could change.
  const uint64_t ring_size_;
  const uint32_t longest_frame_;
  const std::thread::id owner_;          // the only thread that may push and pop; empty if all may
  std::unique_ptr<char[]> split_frame_;  // for front_frame(): a copy of a frame in two pieces
};

}  // namespace QOL_LIB
