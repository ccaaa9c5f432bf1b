// QOL_LogTrace_Buffer: many threads put lines down, one takes them all at once.
//
// There are two blocks: threads fill the open one while the other is being emptied. No
// thread waits for a lock here, and a line takes no memory of its own.
#pragma once

#include <atomic>
#include <cstddef>
#include <memory>
#include <string_view>

namespace QOL_LIB {

class QOL_LogTrace_Buffer {
 public:
  static constexpr size_t kCapacity = 256 << 10;

  // Takes all the memory that it needs. Before a block is opened for the first time.
  void make_blocks();

  // How many bytes wait now, this line included; 0 when it didn't fit, or while no block
  // is open.
  size_t put(std::string_view line);

  size_t waiting() const;

  // Gives what waits, good until the next call, and opens the other block or none.
  // One thread at a time.
  std::string_view take(bool open_next);

 private:
  static constexpr size_t kClosed = kCapacity + 1;

  struct Block {
    std::atomic<size_t> reserved{kClosed};
    std::atomic<size_t> written{0};
    char text[kCapacity];
  };

  std::unique_ptr<Block[]> blocks_;  // both
  std::atomic<Block*> open_{nullptr};
};

}  // namespace QOL_LIB
