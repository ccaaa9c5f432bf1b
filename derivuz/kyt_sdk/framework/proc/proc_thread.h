// KytSdkFrameworkProcTask: the library's own thread, which drives the proc loop if the game
// doesn't.
#pragma once

#include <condition_variable>
#include <cstdint>
#include <mutex>

#include "commlib/qollib/thread/thread_task.h"

namespace kyt_sdk_impl {

class KytSdkFrameworkProcTask : public Qol_Thread_Task {
 public:
  static KytSdkFrameworkProcTask& instance();

  // Returns 0, also if the thread runs already, or -1.
  int32_t start_thread();

  // Ends the thread and waits for its end. Returns 0, or -1 if it couldn't wait.
  //
  // If a callback calls this on the thread itself, it doesn't wait: the thread ends when the
  // callback has returned, and the next call of fini() waits for that.
  int32_t fini();

  // Tells the thread to end, but doesn't wait. Returns whether fini() would return at once.
  bool try_to_end();

  int32_t svc() override;

 private:
  // Returns the id of the thread that the caller must join. It is 0 if there is no thread, or if
  // the caller runs on it.
  uint32_t tell_to_end();

  // Returns false once the thread must end.
  bool wait_for(std::chrono::microseconds time);

  std::mutex mutex_;
  std::condition_variable told_to_end_;
  bool may_run_ = false;         // true from the start until the thread is told to end
  uint32_t started_thread_ = 0;  // its id, or 0 once it is joined
};

}  // namespace kyt_sdk_impl
