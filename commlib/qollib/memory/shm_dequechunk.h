// shm_dequechunk: a first-in-first-out queue of frames inside one block of memory.
//
//   std::vector<uint64_t> block(shm_dequechunk::alloc_size(capacity) / 8 + 1);
//   auto queue = shm_dequechunk::initialize(capacity, 4096, block.data());
//   queue->push_back_frame(frame);                  // false when it has no room
//   while (queue->pop_front(buffer)) handle(buffer);
//
// A frame begins with its own length: four bytes in host order, which count
// themselves. The positions stand in the block, so another process, or this one
// after a restart, goes on where the last user stopped. The object only looks at
// the block: whoever made the block frees it, after the object is gone.
//
// One thread may push while one other thread pops; neither needs a lock. Several
// threads that push share a lock among themselves, and so do several that pop.
//
// What stands in the block is never trusted, since another process may write it: a
// frame that cannot be empties the queue.
#pragma once

#include <cstddef>
#include <cstdint>
#include <memory>
#include <optional>
#include <thread>

namespace QOL_LIB {

class shm_dequechunk {
 public:
  // No frame is longer, whatever the queue was set up for.
  static constexpr uint32_t kLongestFrame = 0xFFFF;

  // The size of the block behind a queue that holds `capacity` bytes of frames, and back.
  static constexpr size_t alloc_size(size_t capacity) { return capacity + kOverhead; }
  static constexpr size_t deque_size_of(size_t block_size) {
    return block_size < kOverhead ? 0 : block_size - kOverhead;
  }

  // Makes an empty queue in `block`, or, with `restore`, takes over the one that stands
  // there with its frames. Null when the capacity is 24 or less, when the block is not
  // aligned to 8 bytes, or when what stands there is not such a queue. With
  // `single_thread`, pushes and pops from any other thread than this one are refused.
  static std::unique_ptr<shm_dequechunk> initialize(size_t capacity, size_t max_node_len,
                                                    void* block, bool restore = false,
                                                    bool single_thread = false);

  // False, and nothing changes, when the frame has no room or a length that no queue takes.
  bool push_back_frame(const void* frame);

  // Each of these is false when the queue is empty. A buffer must hold the longest
  // frame that the queue takes, or `front_frame_len()` bytes.
  bool pop_front(void* buffer);
  bool read_front(void* buffer);
  bool discard_front();

  // Points at the oldest frame without taking it: into the block where the frame lies in
  // one piece. Good until the next call that reads from the queue. Another process that
  // writes the block can still change the frame there: use `pop_front`, which copies it.
  bool front_frame(const void** frame);

  // The length of the oldest frame; 0 when the queue is empty.
  uint32_t front_frame_len();

  // As `pop_front` and `read_front`, into a buffer of the frame's length; null when empty.
  std::unique_ptr<char[]> pop_front_alloc();
  std::unique_ptr<char[]> read_front_alloc();

  // A buffer of at least 4 bytes that begins with its own size, as a frame does.
  static std::unique_ptr<char[]> new_frame_buffer(uint32_t size);

  // For a buffer of those three that was released from its pointer.
  static void free_frame_buffer(char* buffer) { delete[] buffer; }

  bool empty() const { return free_bytes() == capacity(); }
  bool full() const { return free_bytes() == 0; }
  uint64_t free_bytes() const;
  void get_positions(uint64_t* begin, uint64_t* end) const;

  // Drops all frames and wipes their bytes. Nobody else may use the queue meanwhile.
  void clear();

 private:
  // How the block begins. The ring follows at once.
  struct Header {
    uint64_t total_size_;
    uint64_t size_of_deque_;
    uint64_t max_node_len_;
    uint64_t deque_begin_;  // written by the side that pops; the ring's size stands for 0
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
  // Copies of what the header says, out of reach of other processes.
  const uint64_t ring_size_;
  const uint32_t longest_frame_;
  const std::thread::id owner_;  // of no thread when any may call
  std::unique_ptr<char[]> split_frame_;
};

}  // namespace QOL_LIB
