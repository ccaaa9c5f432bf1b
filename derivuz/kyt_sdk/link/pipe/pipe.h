// KYT_SDK_Thread_Bus_Pipe carries whole frames from any thread to any other, in order.
//
//   pipe.open(5 << 20);
//   pipe.push(frame);                    // a block that begins with its own length, u32
//   while (pipe.pop(buffer)) handle(buffer);
//
// The bytes lie in a ring of fixed size, so pushing and popping allocate nothing. Threads that push
// don't wait for each other: each claims room for its frame, and all copy at the same time. Frames
// come out in the order in which their room was claimed. So a frame that is still being copied
// holds back the frames behind it.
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
  // Opens the pipe with room for `size` bytes of frames. A pipe that is open already keeps its
  // frames, the oldest first, as far as they fit; threads that push meanwhile wait until this is
  // done. Returns false, and changes nothing, if the size is too small or there is no memory.
  bool open(size_t size);
  void close();

  // The size with which the pipe was opened, or 0 if it is closed.
  size_t size() const { return size_; }

  // Copies a frame into the pipe. Returns false if the pipe is closed, if no frame can have this
  // length (FrameRing::is_frame_length()), or if there is no room for the frame and `leave_free`
  // further bytes, which stay free for other frames.
  bool push(const void* frame, size_t leave_free = 0);

  // Copies the oldest frame into a buffer of kLongestFrame bytes, and removes it from the pipe.
  // Returns false if there is none, or if it is still being copied into the pipe.
  bool pop(void* frame);

  // Passes the oldest frames to take(frame), one after the other, and removes those for which
  // take() returns true. Ends when take() returns false, when there is no further frame, and after
  // `most` frames. Returns how many were removed. The frames aren't copied: they are good until
  // take() returns.
  size_t drain(size_t most, const std::function<bool(const void* frame)>& take);

  // How many bytes are in use. Only take() may call this, while drain() runs.
  size_t bytes_waiting() const { return claimed_ - taken_; }

  // How many bytes can still be claimed. Any thread may call this. While the pipe is closed or
  // being opened anew, there are none.
  size_t bytes_free() const;

  // Whether the pipe holds no frame, and none is being copied into it.
  bool empty() const;

 private:
  static constexpr size_t kCacheLine = 64;

  std::optional<uint64_t> claim(uint32_t length, size_t leave_free);
  void give_room_back();
  void replace_ring(std::unique_ptr<FrameRing> ring);

  // Positions count all bytes that have ever gone through the pipe. Frames lie from taken_ to
  // claimed_, and the room from claimed_ to limit_ is free. Members that different threads write
  // have cache lines of their own, since the threads would otherwise slow each other down.
  alignas(kCacheLine) std::atomic<uint64_t> claimed_{0};
  alignas(kCacheLine) std::atomic<uint64_t> limit_{0};  // 0 while the pipe is closed or reopened
  std::unique_ptr<FrameRing> ring_;  // not replaced while a thread writes into it
  std::atomic<size_t> size_{0};

  alignas(kCacheLine) mutable std::mutex mutex_;  // held to take frames, and to replace the ring
  uint64_t taken_ = 0;
};

}  // namespace kyt_sdk_impl
