// SendQueue: the frames that one connection has yet to send, in their order. They outlive a
// connection that breaks, and go with the next one.
//
// Small frames share a buffer, and one system call sends several buffers. Inside, the frames
// are as the wire wants them.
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

  // Copies a frame behind the others. False when the pool has no room for it.
  bool append(const LightFrameHead& frame, QOL_Time_Value now);

  bool empty() const { return count_ == 0; }
  size_t buffers() const { return count_; }
  size_t bytes() const;  // that have yet to be sent

  // The next bytes to send, as far as `parts` takes them; returns how many parts there are.
  int next_bytes(std::span<iovec> parts) const;
  void remove_sent(size_t bytes);

  // The connection has broken: a frame that was cut is sent again, from its start.
  void return_to_frame_start();

  using Lost = std::function<void(const LightFrameHead&)>;

  // Without a connection: loses the frames that came before `time`, and what shares their buffers.
  void drop_older_than(QOL_Time_Value time, const Lost& lost);

 private:
  static constexpr size_t kCapacity = KytSdkBufMemPool::kMostBuffers;  // so it is never full

  KytSdkBufMemPool::Buffer& at(size_t index) { return buffers_[(head_ + index) % kCapacity]; }
  const KytSdkBufItem& at(size_t index) const { return *buffers_[(head_ + index) % kCapacity]; }
  void release_front();

  KytSdkBufMemPool& pool_;
  std::array<KytSdkBufMemPool::Buffer, kCapacity> buffers_;  // a ring
  size_t head_ = 0;
  size_t count_ = 0;
};

}  // namespace kyt_sdk_impl
