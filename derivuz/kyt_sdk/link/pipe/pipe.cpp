// Why no frame is lost, torn or doubled, though senders take no lock:
//
// A sender claims room by moving the position claimed_, and then only this sender writes there.
// Room is free up to limit_. The thread that takes frames out moves limit_ after it has cleared
// their room. It knows by a frame's length that the frame is whole, since the length is written
// last (frame_ring.h).
//
// When the pipe is opened anew, claimed_ is moved too, and ring_ and limit_ change. Therefore a
// sender reads claimed_ before limit_. If the pipe is opened anew in between, the sender has an old
// position, and its claim fails. In the other order, a new position could meet an old limit, and
// the claim could reach beyond the end of a smaller ring.
#include "derivuz/kyt_sdk/link/pipe/pipe.h"

#include <chrono>
#include <cstring>
#include <thread>
#include <utility>

#include "commlib/ksb/runtime/byte_order.h"
#include "derivuz/kyt_sdk/base/log/log.h"

namespace kyt_sdk_impl {
namespace {

uint32_t length_of(const void* frame) { return ksb::load<uint32_t>(frame); }

}  // namespace

bool KYT_SDK_Thread_Bus_Pipe::open(size_t size) {
  auto ring = FrameRing::make(size);
  if (!ring) return false;
  const std::lock_guard guard(mutex_);
  replace_ring(std::move(ring));
  size_ = size;
  give_room_back();
  return true;
}

void KYT_SDK_Thread_Bus_Pipe::close() {
  const std::lock_guard guard(mutex_);
  size_ = 0;
  replace_ring(nullptr);
}

bool KYT_SDK_Thread_Bus_Pipe::push(const void* frame, size_t leave_free) {
  const auto position = claim(length_of(frame), leave_free);
  if (position) ring_->write(*position, frame);
  return position.has_value();
}

std::optional<uint64_t> KYT_SDK_Thread_Bus_Pipe::claim(uint32_t length, size_t leave_free) {
  const size_t needed = FrameRing::room_for(length);
  uint64_t position = claimed_;
  for (;;) {
    const uint64_t limit = limit_;
    if (limit == 0) {
      const std::lock_guard guard(mutex_);  // waits until open() or close() is done
      if (limit_ == 0) return std::nullopt;
      position = claimed_;
      continue;
    }
    const uint64_t usable_from = position + leave_free;
    const uint64_t room = limit > usable_from ? limit - usable_from : 0;
    if (!FrameRing::is_frame_length(length) || needed > room) {
      SDK_LOG_LIMITED(kLogError, "free size: %zu, node size: %u", room, length);
      return std::nullopt;
    }
    if (claimed_.compare_exchange_weak(position, position + needed)) return position;
  }
}

bool KYT_SDK_Thread_Bus_Pipe::pop(void* frame) {
  const auto copy = [frame](const void* oldest) {
    memcpy(frame, oldest, length_of(oldest));
    return true;
  };
  return drain(1, copy) == 1;
}

size_t KYT_SDK_Thread_Bus_Pipe::drain(size_t most,
                                      const std::function<bool(const void* frame)>& take) {
  constexpr size_t kFramesAtATime = 64;  // each change of limit_ slows the senders down
  const std::lock_guard guard(mutex_);
  if (!ring_) return 0;
  size_t count = 0;
  while (count < most) {
    const void* const frame = ring_->read(taken_);
    if (!frame || !take(frame)) break;
    taken_ += ring_->erase(taken_);
    if (++count % kFramesAtATime == 0) give_room_back();
  }
  if (count > 0) give_room_back();
  return count;
}

size_t KYT_SDK_Thread_Bus_Pipe::bytes_free() const {
  const uint64_t position = claimed_;  // read first, as a sender does
  const uint64_t limit = limit_;
  return limit > position ? limit - position : 0;
}

bool KYT_SDK_Thread_Bus_Pipe::empty() const {
  const std::lock_guard guard(mutex_);
  return taken_ == claimed_;
}

void KYT_SDK_Thread_Bus_Pipe::give_room_back() {
  limit_.store(taken_ + ring_->size(), std::memory_order_release);
}

// Waits until no sender writes into the old ring any more, and moves its frames into the new one,
// as far as they fit.
void KYT_SDK_Thread_Bus_Pipe::replace_ring(std::unique_ptr<FrameRing> ring) {
  limit_ = 0;
  // A sender may have read the old limit just before. Since the position moves, its claim fails,
  // and it reads both again.
  const uint64_t end = claimed_.fetch_add(FrameRing::kWord);
  const uint64_t begin = end + FrameRing::kWord;
  uint64_t position = begin;
  while (taken_ < end) {
    const void* const frame = ring_->read(taken_);
    if (!frame) {
      std::this_thread::sleep_for(std::chrono::microseconds(50));  // its sender still copies
      continue;
    }
    const size_t room = FrameRing::room_for(length_of(frame));
    if (ring && position + room <= begin + ring->size()) {
      ring->write(position, frame);
      position += room;
    }
    taken_ += room;
  }
  taken_ = begin;
  claimed_ = position;
  ring_ = std::move(ring);
}

}  // namespace kyt_sdk_impl
