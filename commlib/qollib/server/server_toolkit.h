// QOL_Server_Toolkit looks after a server's own process. Its pid file keeps a second server from
// running in the same folder. Its watchdog measures processor time and memory, and logs them.
//
//   if (toolkit.out_pid_file(run_dir + "/gamesvr") != 0) return -1;
//   toolkit.watchdog_step();                                          // every few minutes
//   report(toolkit.process_cpu_ratio());
//
// Ratios are in per mille. Those of processor time are for the time between the last two steps:
// 1000 means all processors in system_cpu_ratio(), and one processor in the ratios of the process
// and its threads. Only one thread at a time may use a toolkit.
#pragma once

#include <cstdint>
#include <map>
#include <optional>
#include <string>

#include "commlib/qollib/non_copyable.h"
#include "commlib/qollib/os/machine.h"
#include "commlib/qollib/os/process.h"

class QOL_Server_Toolkit : public QOL_NON_Copyable {
 public:
  struct Reading {
    QOL_PROCESS_PERF_INFO process;
    std::map<uint32_t, QOL_THREAD_PERF_INFO> threads;
    QOL_SYSTEM_PERF_INFO system;
    uint32_t processors = 1;
  };

  ~QOL_Server_Toolkit();

  // Writes the id of this process to the file `base_path`.pid, and keeps the file locked until the
  // toolkit is destroyed. Returns 0, or -1 with errno. That is kBusy if the file is locked already,
  // also by this process; the file then stays as it is.
  int out_pid_file(const std::string& base_path);

  static int socket_init();  // does nothing on Linux; servers call it

  // Compares the system's figures with those of the last step. The first step has nothing to
  // compare with, so the ratios of processor time stay 0. Returns 0, or -1 if the system doesn't
  // tell its figures. Tests pass their own.
  int watchdog_step();
  void watchdog_step(Reading reading);

  uint32_t process_cpu_ratio() const { return process_cpu_ratio_; }
  uint32_t system_cpu_ratio() const { return system_cpu_ratio_; }
  uint32_t max_thread_cpu_ratio() const { return max_thread_cpu_ratio_; }
  const std::map<uint32_t, uint32_t>& thread_cpu_ratios() const { return thread_cpu_ratios_; }
  uint32_t memory_use_ratio() const { return memory_use_ratio_; }
  uint64_t watchdog_memory_value() const { return free_to_use_; }  // bytes that programs can get

 private:
  // Milliseconds between two readings.
  struct Spent {
    uint64_t elapsed, user, system, idle;
  };

  void close_pid_file();
  uint64_t check_memory_leak(uint64_t size);
  void calc_process_cpu_ratio(const Reading& now, const Spent& spent, uint64_t growth);
  void calc_system_cpu_ratio(const Reading& now, const Spent& spent);
  void calculation_thread_cpu_ratios(const Reading& now, uint64_t elapsed);
  void calc_memory_ratio(const QOL_SYSTEM_PERF_INFO& system);
  void log_alarm(const Reading& now, const Spent& spent) const;
  void log_system(const QOL_SYSTEM_PERF_INFO& system, const Spent& spent) const;

  int pid_file_ = -1;
  uint32_t pid_ = 0;  // as it stands in the pid file; 0 if there is none

  std::optional<Reading> previous_;
  uint64_t mem_checkpoint_size_ = 0;
  int leak_alarms_ = 0;

  uint32_t process_cpu_ratio_ = 0;
  uint32_t system_cpu_ratio_ = 0;
  uint32_t max_thread_cpu_ratio_ = 0;
  std::map<uint32_t, uint32_t> thread_cpu_ratios_;
  uint32_t memory_use_ratio_ = 0;
  uint64_t free_to_use_ = 0;
};
