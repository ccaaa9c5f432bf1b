// KYT_SDK_Thread_Bus_Pipe carries whole frames from any thread to any other, in order.
//
//   pipe.open(5 << 20);
//   pipe.push(frame);                    // a block that begins with its own length, u32
//   while (pipe.pop(buffer)) handle(buffer);
//
// The bytes lie in a ring of fixed size: nothing is allocated on the way. Threads that push wait
// for nobody: each claims its room, and all copy side by side. Frames come out in the order of
// their claims, so one that is still being copied holds back those behind it.
#pragma once

#include <atomic>
#include <cstddef>
#include <cstdint>
#include <functional>
#include <memory>
#include <mutex>
#include <optional>

#include "commlib/qollib/non_copyable.h"
#include "derivuz/kyt_sdk/link/pipe/frame_ring.h"

namespace kyt_sdk_impl {

class KYT_SDK_Thread_Bus_Pipe : public QOL_NON_Copyable {
 public:
  // Makes room for `size` bytes of frames. An open pipe keeps those it holds, the oldest first, as
  // far as they fit, and who pushes meanwhile waits.
  bool open(size_t size);
  void close();

  // What it was opened with; 0 while it is closed.
  size_t size() const { return size_; }

  // False when the pipe has no room or is closed. `leave_free` bytes of the room are for other
  // frames.
  bool push(const void* frame, size_t leave_free = 0);

  // False when no frame can come out. The buffer holds kLongestFrame bytes.
  bool pop(void* frame);

  // Shows the oldest frames to take(frame), where they lie, and removes those for which it
  // answers true: the first false ends it, and so do `most` frames. Returns how many were taken.
  size_t drain(size_t most, const std::function<bool(const void* frame)>& take);

  // How much of the room is taken. Only for drain's take().
  size_t bytes_waiting() const { return claimed_ - taken_; }

  // Whether all that was pushed, or is being pushed, has come out.
  bool empty() const;

 private:
  static constexpr size_t kCacheLine = 64;

  std::optional<uint64_t> claim(uint32_t length, size_t leave_free);
  void give_room_back();
  void replace_ring(std::unique_ptr<FrameRing> ring);

  // Positions count all bytes that ever went through: frames lie from taken_ to claimed_, and
  // room is free from there to limit_. What different threads write stands apart.
  alignas(kCacheLine) std::atomic<uint64_t> claimed_{0};
  alignas(kCacheLine) std::atomic<uint64_t> limit_{0};  // 0 while the pipe is closed
  std::unique_ptr<FrameRing> ring_;                     // stays for as long as a claim is open
  std::atomic<size_t> size_{0};

  alignas(kCacheLine) mutable std::mutex mutex_;  // held to take frames, and to replace the ring
  uint64_t taken_ = 0;
};

}  // namespace kyt_sdk_impl
