#include "derivuz/kyt_sdk/link/pipe/frame_ring.h"

#include <cstring>

#include "commlib/ksb/runtime/byte_order.h"

namespace kyt_sdk_impl {

std::unique_ptr<FrameRing> FrameRing::make(size_t size) {
  if (size <= kWord) return nullptr;
  size = room_for(size);
  // Frames lie in one piece. If a frame begins near the ring's end, it goes on in extra room behind
  // the end, and as many bytes at the ring's start stay unused. calloc() gives zeros, which take no
  // memory until frames are written.
  Bytes bytes(static_cast<uint8_t*>(calloc(size + room_for(kLongestFrame), 1)));
  return std::unique_ptr<FrameRing>(bytes ? new FrameRing(std::move(bytes), size) : nullptr);
}

void FrameRing::write(uint64_t position, const void* frame) {
  const size_t offset = position % size_;
  const auto length = ksb::load<uint32_t>(frame);
  memcpy(&bytes_[offset + kWord], static_cast<const uint8_t*>(frame) + kWord, length - kWord);
  length_at(offset).store(length, std::memory_order_release);
}

const void* FrameRing::read(uint64_t position) {
  const size_t offset = position % size_;
  return length_at(offset).load(std::memory_order_acquire) != 0 ? &bytes_[offset] : nullptr;
}

size_t FrameRing::erase(uint64_t position) {
  const size_t offset = position % size_;
  const size_t room = room_for(length_at(offset).load(std::memory_order_relaxed));
  memset(&bytes_[offset], 0, room);
  return room;
}

}  // namespace kyt_sdk_impl
