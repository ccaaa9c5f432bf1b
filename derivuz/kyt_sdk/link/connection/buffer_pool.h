// KytSdkBufMemPool: the buffers in which frames wait until their connection has sent them.
//
// All connections share them. Perishable frames leave the last three eighths to the others, and
// each connection may fill two in any case: it can send, whatever the others hold.
//
// The pool grows as far as the configuration allows and never shrinks, so that sending
// allocates nothing once it is warm. Only the I/O thread uses the pool.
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

  QOL_Time_Value begun_;  // uptime, when its first frame came
  size_t read_position_ = 0;
  size_t write_position_ = 0;
  uint8_t data_[kSize];

  const uint8_t* unread() const { return data_ + read_position_; }
  size_t unread_size() const { return write_position_ - read_position_; }
  uint8_t* room() { return data_ + write_position_; }
  size_t room_size() const { return kSize - write_position_; }
  void clear() { read_position_ = write_position_ = 0; }
  void move_to_start();  // what is unread, so that there is room behind it
};

class KytSdkBufMemPool : public QOL_NON_Copyable {
 public:
  using Buffer = std::unique_ptr<KytSdkBufItem>;

  static constexpr size_t kMostBuffers = 256;  // beside the two of each connection

  // Whether frames of this kind may go into a connection's n-th buffer.
  bool may_fill(size_t nth, bool is_perishable) const;

  // The n-th one. Null when it may not be filled.
  Buffer allocate_buffer(size_t nth, bool is_perishable);
  void release_buffer(Buffer buffer);

  size_t capacity() const { return capacity_; }  // all buffers, free or in use

 private:
  static constexpr size_t kStep = 16;  // it grows by so many

  void extend_bufferlist();

  size_t capacity_ = 0;
  std::vector<Buffer> free_;
};

}  // namespace kyt_sdk_impl
