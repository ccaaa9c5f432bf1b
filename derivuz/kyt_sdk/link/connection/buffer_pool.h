// KytSdkBufMemPool holds the buffers in which frames wait until their connection has sent them.
//
// All connections share the buffers. Perishable frames (frame/perishable.h) may use five eighths of
// them, and other frames all. But each connection may always fill two buffers, so that it can send
// even when the other connections have used up the pool.
//
// The pool grows by 16 buffers at a time, until it has more of them than the configuration says, or
// kMostBuffers. It never shrinks, so after a while, sending needs no new memory. Only the I/O
// thread uses it.
#pragma once

#include <cstddef>
#include <cstdint>
#include <memory>
#include <vector>

#include "commlib/qollib/non_copyable.h"
#include "commlib/qollib/os/time/time_value.h"

namespace kyt_sdk_impl {

// Bytes that are written at one end and read at the other.
struct KytSdkBufItem {
  static constexpr size_t kSize = 65552;  // the longest frame and a little more

  QOL_Time_Value begun_;  // the uptime at which its first frame came
  size_t read_position_ = 0;
  size_t write_position_ = 0;
  uint8_t data_[kSize];

  const uint8_t* unread() const { return data_ + read_position_; }
  size_t unread_size() const { return write_position_ - read_position_; }
  uint8_t* room() { return data_ + write_position_; }
  size_t room_size() const { return kSize - write_position_; }
  void clear() { read_position_ = write_position_ = 0; }
  void move_to_start();  // moves the unread bytes, so that there is room behind them
};

class KytSdkBufMemPool : public QOL_NON_Copyable {
 public:
  using Buffer = std::unique_ptr<KytSdkBufItem>;

  // So many buffers may be in use. Only the first two of a connection may exceed this.
  static constexpr size_t kMostBuffers = 256;

  // Whether frames of this kind may go into a connection's n-th buffer.
  bool may_fill(size_t nth, bool is_perishable) const;

  // Returns an empty buffer to be the connection's n-th one, or null if may_fill() is false.
  Buffer allocate_buffer(size_t nth, bool is_perishable);
  void release_buffer(Buffer buffer);

  size_t capacity() const { return capacity_; }  // all buffers, free or in use

 private:
  static constexpr size_t kStep = 16;  // so many buffers are added at a time

  void extend_bufferlist();

  size_t capacity_ = 0;
  std::vector<Buffer> free_;
};

}  // namespace kyt_sdk_impl
