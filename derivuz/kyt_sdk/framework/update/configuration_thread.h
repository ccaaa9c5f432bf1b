// KytSdkCfgTask: the configuration thread. It does what may take seconds, every half a minute:
// it reports the library's version and statistics, finds out how the network lies, looks up the
// proxies, and brings the configuration folder up to date.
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
#include "derivuz/kyt_sdk/framework/update/database/database_source.h"
#include "derivuz/kyt_sdk/framework/update/known_files.h"
#include "derivuz/kyt_sdk/framework/update/report/stat_report.h"

namespace kyt_sdk_impl {

class KytSdkCfgTask : public Qol_Thread_Task {
 public:
  static KytSdkCfgTask& instance();

  // Once in a process; later calls do nothing. 0, or why the thread didn't start.
  int32_t start_task();

  // Interrupts the thread and waits for it. -1 when a name server or the disk holds it up: it then
  // ends by itself.
  int32_t fini();

  int32_t svc() override;

  // Whether the proc loop is to reload.
  void set_file_update_flags();
  bool get_file_update_flag() const;

  // A reload takes file_updates() before it begins, and hands it in at its end: a flag that was
  // raised meanwhile stays up.
  uint64_t file_updates() const { return file_updates_; }
  void clear_file_update_flags(uint64_t reloaded_updates);

 private:
  // False once the task is to end.
  bool wait_for_next_pass();
  void run_pass();
  void report_version_if_due();
  void update_from_backend();
  void announce_changed_files();

  std::mutex mutex_;
  std::condition_variable changed_;
  enum { kNotStarted, kRunning, kEnding, kEnded, kJoined } state_ = kNotStarted;  // by the mutex
  std::atomic<bool> interrupted_{false};

  std::atomic<uint64_t> file_updates_{0};
  std::atomic<uint64_t> reloaded_updates_{0};
  std::atomic<int32_t> reload_from_{0};  // uptime in seconds: until then the flag doesn't show

  // The thread's own.
  KnownFiles known_files_;
  DatabaseSource databases_;
  KytSdkStatReport report_;
  QOL_Time_Value next_pass_;         // uptime
  int64_t last_version_report_ = 0;  // seconds since 1970
};

}  // namespace kyt_sdk_impl
