// QOL_LogTrace_Buffer: many threads put lines down, one takes them all at once.
//
// The lock is held for a copy, never while a thread waits for a disk: the lines that were taken
// have a text of their own.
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
  // False when the line doesn't fit, or while the buffer is closed.
  bool put(std::string_view line);

  // Sleeps until much waits, or for `interval`. False once the buffer is closed.
  bool wait(std::chrono::microseconds interval);

  void close();

  // These two are for one thread at a time. open() takes all the memory that is needed from here
  // on, and leaves the buffer closed without. take() gives what waits, good until the next call.
  void open();
  std::string_view take();

 private:
  std::mutex mutex_;
  std::condition_variable much_waits_;
  bool is_open_ = false;
  std::string waiting_;

  std::string taken_;
};

}  // namespace QOL_LIB
