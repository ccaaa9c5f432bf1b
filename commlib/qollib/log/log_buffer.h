// QOL_LogTrace_Buffer: many threads put lines in, and one thread takes all of them out together.
//
// The lock is only held while lines are copied or swapped, never while a thread writes to a disk:
// the lines that were taken out stand in a text of their own.
#pragma once

#include <chrono>
#include <condition_variable>
#include <cstddef>
#include <mutex>
#include <string>
#include <string_view>

namespace QOL_LIB {

class QOL_LogTrace_Buffer {
 public:
  // Returns false if the line doesn't fit, or if the buffer is closed.
  bool put(std::string_view line);

  // Waits until the buffer is a quarter full, but no longer than `interval`. Returns false if the
  // buffer is closed.
  bool wait(std::chrono::microseconds interval);

  void close();

  // Only one thread at a time may call open() or take(). open() takes all memory that the buffer
  // will ever need: if there isn't enough, it throws std::bad_alloc, and the buffer stays closed.
  // take() returns the lines and empties the buffer. The text is good until the next call.
  void open();
  std::string_view take();

 private:
  std::mutex mutex_;
  std::condition_variable wake_up_;
  bool is_open_ = false;
  std::string waiting_;

  std::string taken_;
};

}  // namespace QOL_LIB
