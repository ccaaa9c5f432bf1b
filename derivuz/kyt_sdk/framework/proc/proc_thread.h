// KytSdkFrameworkProcTask: the thread that drives the proc loop when the game doesn't.
#pragma once

#include <condition_variable>
#include <cstdint>
#include <mutex>

#include "commlib/qollib/thread/thread_task.h"

namespace kyt_sdk_impl {

class KytSdkFrameworkProcTask : public Qol_Thread_Task {
 public:
  static KytSdkFrameworkProcTask& instance();

  // 0, also when the thread runs already, or -1.
  int32_t start_thread();

  // Ends the thread and waits for it, unless this is that thread: the game may release the
  // library from inside a callback. It then ends when the callback has returned, and the next
  // call waits for it. 0, or -1 when the wait failed.
  int32_t fini();

  // Tells the thread to end, and waits for nothing. Whether fini() would return at once.
  bool try_to_end();

  int32_t svc() override;

 private:
  // The thread that is to be joined, or 0.
  uint32_t tell_to_end();

  // False once the thread is to end.
  bool wait_for(std::chrono::microseconds time);

  std::mutex mutex_;
  std::condition_variable stopped_;
  bool running_ = false;         // is wanted
  uint32_t started_thread_ = 0;  // until it is joined
};

}  // namespace kyt_sdk_impl
