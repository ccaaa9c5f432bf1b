// SendQueue holds the frames that a connection has yet to send, in their order. If the connection
// breaks, the frames stay, and are sent when it has connected again.
//
// Small frames share a buffer, and one system call sends several buffers. The heads of the frames
// in the queue are in network order.
#pragma once

#include <array>
#include <cstddef>
#include <cstdint>
#include <functional>
#include <span>

#include "commlib/qollib/non_copyable.h"
#include "commlib/qollib/os/net/socket_transfer.h"
#include "derivuz/kyt_sdk/link/connection/buffer_pool.h"
#include "derivuz/kyt_sdk/link/frame/light_frame.h"

namespace kyt_sdk_impl {

class SendQueue : public QOL_NON_Copyable {
 public:
  // The queue takes its buffers from the pool and gives them back.
  explicit SendQueue(KytSdkBufMemPool& pool) : pool_(pool) {}

  // Copies a frame to the end of the queue. Returns false if the pool has no room for it.
  bool append(const LightFrameHead& frame, QOL_Time_Value now);

  bool empty() const { return count_ == 0; }
  size_t buffers() const { return count_; }
  size_t bytes() const;  // how many have yet to be sent

  // Fills `parts` with the next bytes to send. Returns how many parts are filled.
  int next_bytes(std::span<iovec> parts) const;
  void remove_sent(size_t bytes);

  // Call this when the connection has broken. If a frame was sent only in part, the next connection
  // sends it again from its start.
  void return_to_frame_start();

  using Lost = std::function<void(const LightFrameHead&)>;

  // Removes each buffer whose first frame came before `time`, and calls lost() for each frame in
  // it. Call this only while there is no connection.
  void drop_older_than(QOL_Time_Value time, const Lost& lost);

  // Removes the perishable frames (frame/perishable.h), and calls lost() for each, which must not
  // throw. Those in the first buffer stay, since the connection may have sent a part of one.
  void drop_perishable(const Lost& lost);

 private:
  static constexpr size_t kCapacity = KytSdkBufMemPool::kMostBuffers;  // no connection gets more

  KytSdkBufMemPool::Buffer& slot(size_t index) { return buffers_[(head_ + index) % kCapacity]; }
  KytSdkBufItem& at(size_t index) { return *slot(index); }
  const KytSdkBufItem& at(size_t index) const { return *buffers_[(head_ + index) % kCapacity]; }
  void release_front();

  KytSdkBufMemPool& pool_;
  std::array<KytSdkBufMemPool::Buffer, kCapacity> buffers_;  // a ring
  size_t head_ = 0;
  size_t count_ = 0;
};

}  // namespace kyt_sdk_impl
