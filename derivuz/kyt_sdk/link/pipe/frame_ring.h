// FrameRing: the memory of a pipe. Frames lie in it one behind the other, around and around.
//
//   ring.write(position, frame);                        // any thread, in room of its own
//
//   while (const void* frame = ring.read(position)) {   // one thread at a time
//     handle(frame);
//     position += ring.erase(position);
//   }
//
// A frame begins with its own length, and that is written last. All room without a frame is zero,
// so the reader knows by the length alone that a frame is whole. Positions only grow; who may
// write at which is the pipe's business.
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

  // Null when there is no memory, and for a size so small that the setting must be a mistake.
  static constexpr size_t kSmallest = 25;
  static std::unique_ptr<FrameRing> make(size_t size);

  size_t size() const { return size_; }

  void write(uint64_t position, const void* frame);

  // The frame there, in one piece and good until it is erased; null while there is no whole one.
  const void* read(uint64_t position);

  // Frees the room of a frame that was read, and returns how much that is.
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
