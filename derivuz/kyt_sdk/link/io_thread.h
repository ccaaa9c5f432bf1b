// KytSdkIOTask: the I/O thread. It owns the connections to the proxies: it moves frames from
// the send pipes to them, and what they bring into the receive pipe.
//
// It sleeps until a socket is ready or a sender wakes it, so a frame leaves at once and an
// idle game server pays nothing.
#pragma once

#include <atomic>
#include <chrono>
#include <cstdint>

#include "commlib/qollib/os/time/time_value.h"
#include "commlib/qollib/thread/thread_task.h"
#include "derivuz/kyt_sdk/link/frame/light_frame.h"

namespace kyt_sdk_impl {

class KytSdkIOTask : public Qol_Thread_Task {
 public:
  static KytSdkIOTask& instance();

  // The process's reactor must be there. 0, also when the thread runs already, or the error
  // of the thread's start.
  int32_t start_task();

  // Ends the thread once the proxies have what was in the send pipes, or when the patience is over.
  // The connections stay.
  void finish(std::chrono::nanoseconds patience = std::chrono::milliseconds(500));

  int32_t svc() override;

 private:
  // Moves a batch of frames to the connections. Returns how long the thread may sleep then,
  // unless something happens.
  QOL_Time_Value pop_sendpipe_and_write();
  QOL_Time_Value send_frames();  // the same, and a pause when it fails
  bool take_frame(const LightFrameHead& frame, QOL_Time_Value now);
  void send_last_frames();

  std::atomic<bool> is_thread_run_{false};
  std::atomic<std::chrono::nanoseconds> patience_{};  // with the last frames
};

}  // namespace kyt_sdk_impl
