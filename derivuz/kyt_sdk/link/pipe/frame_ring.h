// FrameRing is the memory of a pipe. Frames lie in it one behind the other, and begin again at its
// start when they have reached its end.
//
//   ring.write(position, frame);                        // any thread, where no other one writes
//
//   while (const void* frame = ring.read(position)) {   // one thread at a time
//     handle(frame);
//     position += ring.erase(position);
//   }
//
// A frame begins with its own length, and write() writes the length last. Where no frame is, all
// bytes are zero. So if the reader finds a length, the frame is whole. Positions only grow. The
// pipe decides which thread writes at which position.
#pragma once

#include <atomic>
#include <cstddef>
#include <cstdint>
#include <cstdlib>
#include <memory>
#include <utility>

#include "derivuz/kyt_sdk/link/frame/light_frame.h"

namespace kyt_sdk_impl {

class FrameRing {
 public:
  // Frames begin at whole words, where a length can be written in one step.
  static constexpr size_t kWord = sizeof(uint32_t);
  static constexpr size_t room_for(size_t length) { return (length + kWord - 1) / kWord * kWord; }
  static constexpr bool is_frame_length(size_t length) {
    return length > kWord && length <= kLongestFrame;
  }

  // Returns null if there is no memory, or if the size is too small for any frame.
  static std::unique_ptr<FrameRing> make(size_t size);

  size_t size() const { return size_; }

  void write(uint64_t position, const void* frame);

  // Returns the frame at this position, or null if there is no whole frame yet. It lies in one
  // piece, and stays until it is erased.
  const void* read(uint64_t position);

  // Frees the room of the frame at this position, and returns how many bytes that are.
  size_t erase(uint64_t position);

 private:
  struct Free {
    void operator()(uint8_t* bytes) const { free(bytes); }
  };
  using Bytes = std::unique_ptr<uint8_t[], Free>;

  FrameRing(Bytes bytes, size_t size) : bytes_(std::move(bytes)), size_(size) {}

  std::atomic_ref<uint32_t> length_at(size_t offset) const {
    return std::atomic_ref(*reinterpret_cast<uint32_t*>(&bytes_[offset]));
  }

  const Bytes bytes_;
  const size_t size_;
};

}  // namespace kyt_sdk_impl
