// KytSdkCfgTask: the configuration thread. Every half a minute it does what may take seconds: it
// reports the library's version and statistics, finds out in which network the game server is,
// looks up the proxies' addresses, and brings the configuration folder up to date. While a
// connection to the data proxy doesn't stand, it looks up the addresses every five seconds. As long
// as no address is known, it tries both networks, unless the game names its proxies.
//
// It never puts a new file in force itself. It sets the file-update flag, and the proc loop then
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

  // Starts the thread, unless it was started before. Returns 0, or the reason why the thread didn't
  // start.
  int32_t start_task();

  // Interrupts the thread and waits for its end, but only for half a second. Returns -1 if a name
  // server or a disk holds the thread up: it then ends later.
  int32_t fini();

  int32_t svc() override;

  // The file-update flag: the proc loop must reload.
  void set_file_update_flags();
  bool get_file_update_flag() const;

  // A reload reads file_updates() before it begins, and clears the flag with that number at its
  // end. If the flag was set again meanwhile, it stays set.
  uint64_t file_updates() const { return file_updates_; }
  void clear_file_update_flags(uint64_t reloaded_updates);

 private:
  // Returns false once the thread must end.
  bool wait_for_next_pass();
  void look_for_lost_backend();
  void look_up_proxies();
  void run_pass();
  void report_version_if_due();
  void update_from_backend();
  void announce_changed_files();

  std::mutex mutex_;                 // guards state_
  std::condition_variable changed_;  // tells that state_ has changed
  enum { kNotStarted, kRunning, kEnding, kEnded, kJoined } state_ = kNotStarted;
  std::atomic<bool> interrupted_{false};

  std::atomic<uint64_t> file_updates_{0};
  std::atomic<uint64_t> reloaded_updates_{0};
  std::atomic<int32_t> reload_from_{0};  // uptime in seconds; until then, the flag reads as not set

  // Used only by the thread itself.
  KnownFiles known_files_;
  DatabaseSource databases_;
  KytSdkStatReport report_;
  QOL_Time_Value next_pass_;                 // uptime
  QOL_Time_Value last_look_up_;              // uptime; also set if there was no need for one
  int64_t last_version_report_ = INT64_MAX;  // seconds since 1970; at first, a report is due
};

}  // namespace kyt_sdk_impl
