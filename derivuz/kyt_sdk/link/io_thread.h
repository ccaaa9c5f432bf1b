// KytSdkIOTask is the I/O thread. It moves frames from the send pipes to the connections with the
// proxies, and frames that arrive there into the receive pipe.
//
// It sleeps until a socket is ready, or until a thread that sends a frame wakes it. So frames leave
// at once. It also wakes once a second, to see whether closed connections are to be repaired. It
// wakes more often while frames wait for a connection, or for room in the receive pipe.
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

  // Starts the thread. QOL_Reactor::instance() must exist. Returns 0, also if the thread runs
  // already, or why it can't be started.
  int32_t start_task();

  // Ends the thread a moment after the proxies have got all frames of the send pipes, but at the
  // latest after `patience`. After half of that time, it gives up perishable frames. The
  // connections stay.
  void finish(std::chrono::nanoseconds patience = std::chrono::milliseconds(500));

  int32_t svc() override;

 private:
  // Moves a batch of frames to the connections, and sends them. Returns how long the thread may
  // sleep then, if nothing wakes it.
  QOL_Time_Value pop_sendpipe_and_write();

  // Does the same, but doesn't throw. After an exception, it returns a short pause.
  QOL_Time_Value send_frames();
  bool take_frame(const LightFrameHead& frame, QOL_Time_Value now);
  void send_last_frames();

  std::atomic<bool> is_thread_run_{false};
  std::atomic<std::chrono::nanoseconds> patience_{};  // see finish()
};

}  // namespace kyt_sdk_impl
