// KytSdkCfgTask: the configuration thread. It does what may take seconds, every half a minute:
// it reports the library's version, finds out how the network lies, and looks up the proxies.
//
// It never puts a new file in force itself: it raises the file-update flag, and the proc loop
// reloads what has changed.
#pragma once

#include <atomic>
#include <condition_variable>
#include <cstdint>
#include <mutex>

#include "commlib/qollib/os/time/time_value.h"
#include "commlib/qollib/thread/thread_task.h"

namespace kyt_sdk_impl {

class KytSdkCfgTask : public Qol_Thread_Task {
 public:
  static KytSdkCfgTask& instance();

  // Once in a process; later calls do nothing. 0, or why the thread didn't start.
  int32_t start_task();

  // Ends the thread and waits for it. -1 when the network holds it up: it then ends by itself.
  int32_t fini();

  int32_t svc() override;

  void set_file_update_flags();
  void clear_file_update_flags();
  bool get_file_update_flag() const { return file_update_flag_; }

 private:
  // False once the task is to end.
  bool wait_for_next_pass();
  void run_pass();
  void report_version_if_due();

  std::mutex mutex_;
  std::condition_variable changed_;
  enum { kNotStarted, kRunning, kEnding, kEnded, kJoined } state_ = kNotStarted;  // by the mutex

  QOL_Time_Value next_pass_;  // uptime
  std::atomic<bool> file_update_flag_{false};
  int64_t last_version_report_ = 0;  // seconds since 1970
};

}  // namespace kyt_sdk_impl
