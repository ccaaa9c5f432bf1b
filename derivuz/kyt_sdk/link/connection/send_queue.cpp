#include "derivuz/kyt_sdk/link/connection/send_queue.h"

#include <algorithm>
#include <cstring>
#include <utility>

#include "commlib/ksb/runtime/byte_order.h"
#include "derivuz/kyt_sdk/link/frame/perishable.h"

namespace kyt_sdk_impl {
namespace {

// A whole buffer is lost at a time (drop_older_than()), so the frames in a buffer should be of
// about the same age. After this time, frames go into a new buffer.
constexpr QOL_Time_Value kLongestFilling(10);

LightFrameHead& frame_at(KytSdkBufItem& buffer, size_t position) {
  return *reinterpret_cast<LightFrameHead*>(buffer.data_ + position);
}

}  // namespace

bool SendQueue::append(const LightFrameHead& frame, QOL_Time_Value now) {
  const size_t length = frame.frame_len_;
  const bool perishable = is_perishable(frame.app_frame().frame_command_);
  // For a perishable frame, the pool is asked even about the rest of the last buffer. Otherwise
  // clients' packets would fill the buffers that are begun for players who join.
  const bool fits = !empty() && at(count_ - 1).room_size() >= length &&
                    (!perishable || pool_.may_fill(count_, perishable));
  if (!fits || now - at(count_ - 1).begun_ >= kLongestFilling) {
    if (auto buffer = pool_.allocate_buffer(count_ + 1, perishable)) {
      buffer->begun_ = now;
      slot(count_++) = std::move(buffer);
    } else if (!fits) {
      return false;
    }
  }
  KytSdkBufItem& last = at(count_ - 1);
  memcpy(last.room(), &frame, length);
  reinterpret_cast<LightFrameHead*>(last.room())->turn_to_network();
  last.write_position_ += length;
  return true;
}

size_t SendQueue::bytes() const {
  size_t sum = 0;
  for (size_t i = 0; i < count_; ++i) sum += at(i).unread_size();
  return sum;
}

int SendQueue::next_bytes(std::span<iovec> parts) const {
  const size_t count = std::min(parts.size(), count_);
  for (size_t i = 0; i < count; ++i) {
    const KytSdkBufItem& buffer = at(i);
    parts[i] = {const_cast<uint8_t*>(buffer.unread()), buffer.unread_size()};
  }
  return static_cast<int>(count);
}

void SendQueue::remove_sent(size_t bytes) {
  while (bytes > 0) {
    KytSdkBufItem& buffer = at(0);
    const size_t part = std::min(bytes, buffer.unread_size());
    buffer.read_position_ += part;
    bytes -= part;
    if (buffer.unread_size() == 0) release_front();
  }
}

// Each buffer holds only whole frames, so the first one begins at the buffer's start.
void SendQueue::return_to_frame_start() {
  if (empty()) return;
  KytSdkBufItem& first = at(0);
  size_t start = 0;
  for (size_t next = 0; next <= first.read_position_;) {
    start = next;
    next += ksb::big_endian(frame_at(first, next).frame_len_);
  }
  first.read_position_ = start;
}

void SendQueue::drop_older_than(QOL_Time_Value time, const Lost& lost) {
  for (; !empty() && at(0).begun_ < time; release_front()) {
    KytSdkBufItem& first = at(0);
    while (first.unread_size() > 0) {
      LightFrameHead& frame = frame_at(first, first.read_position_);
      frame.turn_to_host();
      first.read_position_ += frame.frame_len_;
      lost(frame);
    }
  }
}

void SendQueue::drop_perishable(const Lost& lost) {
  size_t kept = std::min<size_t>(count_, 1);
  for (size_t i = kept; i < count_; ++i) {
    KytSdkBufItem& buffer = at(i);
    const size_t end = std::exchange(buffer.write_position_, 0);  // the frames that stay move up
    for (size_t next = 0; next < end;) {
      LightFrameHead& frame = frame_at(buffer, next);
      frame.turn_to_host();
      const size_t length = frame.frame_len_;
      next += length;
      if (is_perishable(frame.app_frame().frame_command_)) {
        lost(frame);
      } else {
        frame.turn_to_network();
        memmove(buffer.room(), &frame, length);
        buffer.write_position_ += length;
      }
    }
    if (buffer.unread_size() > 0) std::swap(slot(kept++), slot(i));
  }
  while (count_ > kept) pool_.release_buffer(std::move(slot(--count_)));
}

void SendQueue::release_front() {
  pool_.release_buffer(std::move(slot(0)));
  head_ = (head_ + 1) % kCapacity;
  --count_;
}

}  // namespace kyt_sdk_impl
