// KytSdkBusMgr holds the pipes between the game's threads and the backend:
//
//   senders ──▶ a send pipe for each proxy ──▶ I/O thread ──▶ proxies
//   proc loop ◀── receive pipe ◀── I/O thread ◀── proxies
//   game ◀── anti-cheat pipe ◀── the server API, which keeps packets until they are fetched
//
// A proxy that is slow fills its own pipe, and no other. In the pipes to and from the backend,
// perishable frames (frame/perishable.h) leave a part of the room to the others.
//
// All operations may be called from any thread. They give 0, -1 while the pipes don't
// exist, kBadArgument without a frame, or the pipe's own code when it is full or empty.
#pragma once

#include <atomic>
#include <cstddef>
#include <cstdint>
#include <functional>

#include "commlib/qollib/non_copyable.h"
#include "derivuz/kyt_sdk/link/frame/light_frame.h"
#include "derivuz/kyt_sdk/link/pipe/pipe.h"

namespace kyt_sdk_impl {

class KytSdkBusMgr : public QOL_NON_Copyable {
 public:
  static KytSdkBusMgr& instance();

  // Makes the pipes, of the sizes that the configuration tells. 0 or -1.
  int32_t init();
  int32_t fini();

  // After the sizes may have changed. Frames that wait go on waiting, as far as they fit.
  void reload();

  int32_t push_send_bus(const void* frame);

  // The I/O thread takes many at a time, up to `most` for each proxy: see
  // KYT_SDK_Thread_Bus_Pipe::drain.
  size_t drain_send_bus(size_t most, const std::function<bool(const void* frame)>& take);
  bool is_send_bus_empty() const { return data_send_.empty() && busi_send_.empty(); }

  // For take(): whether the frame is perishable, and the others have begun to need its room.
  bool is_in_the_way(const LightFrameHead& frame);

  int32_t push_recv_bus(const void* frame);
  int32_t pop_recv_bus(void* buffer);

  int32_t push_anticheat_recv_bus(const void* frame);
  int32_t drain_anticheat_recv_bus(size_t most, const std::function<bool(const void* frame)>& take);

  // Called after every frame that went into the send pipe, on the sender's thread: the I/O
  // thread installs what ends its wait, and takes it back with null.
  void set_send_waker(void (*wake)()) { wake_sender_ = wake; }

 private:
  KYT_SDK_Thread_Bus_Pipe& send_pipe_of(const LightFrameHead& frame);

  KYT_SDK_Thread_Bus_Pipe data_send_;
  KYT_SDK_Thread_Bus_Pipe busi_send_;
  KYT_SDK_Thread_Bus_Pipe recv_;
  KYT_SDK_Thread_Bus_Pipe anticheat_recv_;
  std::atomic<void (*)()> wake_sender_{nullptr};
};

}  // namespace kyt_sdk_impl
