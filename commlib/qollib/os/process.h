// Processes: which ones run, since when, and what they use.
#pragma once

#include <signal.h>
#include <stdlib.h>
#include <unistd.h>

#include <cstdint>
#include <map>
#include <string>

#include "commlib/qollib/os/time/time_value.h"

struct QOL_PROCESS_PERF_INFO {
  uint32_t pid_ = 0;
  QOL_Time_Value running_time_;
  QOL_Time_Value start_time_;  // wall clock
  QOL_Time_Value system_time_;
  QOL_Time_Value user_time_;
  int32_t nice_ = 0;
  uint64_t resident_size_ = 0;  // bytes
  uint64_t virtual_size_ = 0;   // the same: what is only reserved costs nothing
};

struct QOL_THREAD_PERF_INFO {
  QOL_Time_Value system_time_;
  QOL_Time_Value user_time_;
};

namespace QOL_OS {

using ::getppid;

// Null in a set-uid program: somebody else has chosen its environment.
inline const char* getenv(const char* name) { return secure_getenv(name); }

// The full path of the running program; empty when it can't be had.
std::string get_program_path();

// The same as it was called, so by way of links that may lead elsewhere one day. For a process
// that is still in the folder where it began.
std::string get_called_program_path();

pid_t getpid();  // remembered, since every log line asks; also right after a fork

// The library lives in another program's session and never leaves it.
inline pid_t setsid() { return -1; }

// Installs a handler and gives the previous one. Number 0 installs nothing.
sighandler_t signal(int number, sighandler_t handler);

// Runs `work`, and then puts back what the signal did before: some libraries help themselves.
void keeping_signal(int number, void (*work)());

// Whether the process runs; one that has ended but not been waited for does not.
bool is_process_exist(uint32_t pid);

// Seconds since 1970, or 0 (and a log line) when there is no such process.
uint32_t get_process_start_time(uint32_t pid);

int get_process_perf_info(uint32_t pid, QOL_PROCESS_PERF_INFO* info);
int get_self_perf_info(QOL_PROCESS_PERF_INFO* info);

// The threads of this process, by their ids.
std::map<uint32_t, QOL_THREAD_PERF_INFO> get_threads_perf_info();

// Names the terminal's window, if standard output is a terminal.
void set_console_title(const std::string& title);

// From now on, `begin` is the first thing that the child of a fork() does. 0 or an error number.
int call_in_forked_children(void (*begin)());

}  // namespace QOL_OS
