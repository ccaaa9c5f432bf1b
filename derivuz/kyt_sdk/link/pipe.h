// KYT_SDK_Thread_Bus_Pipe carries whole frames from any thread to any other, in order.
//
//   pipe.open(5 << 20);
//   pipe.push(frame);                    // a block that begins with its own length, u32
//   while (pipe.pop(buffer)) handle(buffer);
//
// The bytes lie in a ring of fixed size: nothing is allocated on the way. Threads that push
// wait for each other's copies only, and never for those that pop.
#pragma once

#include <cstddef>
#include <cstdint>
#include <functional>
#include <memory>
#include <mutex>

#include "commlib/qollib/non_copyable.h"
#include "commlib/qollib/shm_dequechunk.h"

namespace kyt_sdk_impl {

class KYT_SDK_Thread_Bus_Pipe : public QOL_NON_Copyable {
 public:
  // Makes room for `size` bytes of frames. Those that an open pipe still holds are lost.
  bool open(size_t size);
  void close();

  // What it was opened with; 0 while it is closed.
  size_t size() const;

  // False when the pipe is closed, or has no room.
  bool push(const void* frame);

  // False when the pipe is closed or empty. The buffer holds kLongestFrame bytes.
  bool pop(void* frame);

  // See shm_dequechunk::drain.
  size_t drain(size_t most, const std::function<bool(const void* frame)>& take);

 private:
  // Whoever replaces the ring takes both.
  mutable std::mutex push_mutex_;
  std::mutex pop_mutex_;
  size_t size_ = 0;
  std::unique_ptr<uint64_t[]> block_;
  std::unique_ptr<QOL_LIB::shm_dequechunk> ring_;
};

}  // namespace kyt_sdk_impl
