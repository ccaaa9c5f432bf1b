// KytSdkBusMgr holds the pipes between the game's threads and the backend:
//
//   senders ──▶ a send pipe for each proxy ──▶ I/O thread ──▶ proxies
//   proc loop ◀── receive pipe ◀── I/O thread ◀── proxies
//   game ◀── anti-cheat pipe ◀── the server API, which keeps packets until the game fetches them
//
// Each proxy has a send pipe of its own, so that a slow one doesn't hold up the other. In the pipes
// to and from the backend, perishable frames (frame/perishable.h) leave a part of the room to all
// others.
//
// Any thread may call these functions. They return 0, -1 if the pipes aren't open, kBadArgument if
// the frame is null, or kSendPipeFull, kReceivePipeFull or kReceivePipeEmpty.
#pragma once

#include <atomic>
#include <cstddef>
#include <cstdint>
#include <functional>
#include <optional>

#include "commlib/qollib/non_copyable.h"
#include "commlib/qollib/os/time/time_value.h"
#include "derivuz/kyt_sdk/link/frame/light_frame.h"
#include "derivuz/kyt_sdk/link/pipe/pipe.h"

namespace kyt_sdk_impl {

class KytSdkBusMgr : public QOL_NON_Copyable {
 public:
  static KytSdkBusMgr& instance();

  // Opens the pipes, with the sizes that the configuration says. Returns 0 or -1.
  int32_t init();
  int32_t fini();

  // Follows the configuration when it may have changed. Frames in the pipes stay, as far as they
  // fit.
  void reload();

  int32_t push_send_bus(const void* frame);

  // For the I/O thread: passes up to `most` frames for each proxy to take(), as
  // KYT_SDK_Thread_Bus_Pipe::drain() does. Returns how many were taken.
  size_t drain_send_bus(size_t most, const std::function<bool(const void* frame)>& take);
  bool is_send_bus_empty() const { return data_send_.empty() && busi_send_.empty(); }

  // Whether the frame is perishable, and other frames already use the room that perishable ones
  // leave to them. Only take() may call this, while drain_send_bus() runs.
  bool is_in_the_way(const LightFrameHead& frame);

  // For the I/O thread: whether it should read from the connections now. That is so if the receive
  // pipe has room for all that so many reads can bring: otherwise, frames would be lost. But a
  // backend that can't write may stop reading. So if three quarters of the pipe haven't become free
  // three seconds later, this returns true until they have. It also returns true while the library
  // doesn't run, since nobody takes frames then.
  bool is_recv_bus_ready(size_t reads = 1);

  int32_t push_recv_bus(const void* frame);
  int32_t pop_recv_bus(void* buffer);

  int32_t push_anticheat_recv_bus(const void* frame);

  // Passes up to `most` frames to take(), as drain_send_bus() does, but returns 0 if at least one
  // was taken.
  int32_t drain_anticheat_recv_bus(size_t most, const std::function<bool(const void* frame)>& take);

  // From now on, wake() is called after each frame that goes into a send pipe, on the thread that
  // has pushed it. It must end the I/O thread's wait. Null removes it.
  void set_send_waker(void (*wake)()) { wake_io_thread_ = wake; }

 private:
  KYT_SDK_Thread_Bus_Pipe& send_pipe_of(const LightFrameHead& frame);

  KYT_SDK_Thread_Bus_Pipe data_send_;
  KYT_SDK_Thread_Bus_Pipe busi_send_;
  KYT_SDK_Thread_Bus_Pipe recv_;
  KYT_SDK_Thread_Bus_Pipe anticheat_recv_;
  std::optional<QOL_Time_Value> game_behind_since_;  // an uptime: see is_recv_bus_ready()
  std::atomic<void (*)()> wake_io_thread_{nullptr};
};

}  // namespace kyt_sdk_impl
