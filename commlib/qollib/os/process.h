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
  uint64_t virtual_size_ = 0;   // equals resident_size_: memory that is only reserved isn't counted
};

struct QOL_THREAD_PERF_INFO {
  QOL_Time_Value system_time_;
  QOL_Time_Value user_time_;
};

namespace QOL_OS {

using ::getppid;

// Returns null in a set-uid program, or in one with capabilities: the user who has started it, and
// has chosen its environment, may have fewer rights.
inline const char* getenv(const char* name) { return secure_getenv(name); }

// Returns the full path of the running program, or an empty text if the system doesn't tell it.
// After an update of the program, the new one has this path.
std::string get_program_path();

// Returns the full path by which the running program was started. Links in it are not followed, so
// that it leads to the new program after an update has changed them. Call this at the start: once
// the links have changed, or the process has left the folder where it was started, the result may
// be that of get_program_path().
std::string get_called_program_path();

// Asks the system only once, since every log line needs the number. A forked child gets its own.
pid_t getpid();

// Always fails: the library lives in the game's session and never leaves it.
inline pid_t setsid() { return -1; }

// Installs a handler and returns the previous one. For signal 0, it only returns null.
sighandler_t signal(int number, sighandler_t handler);

// Runs `work`, and then sets the signal's handler back to what it was. Some libraries change the
// handler when they start.
void keeping_signal(int number, void (*work)());

// Returns whether the process runs. A zombie, which its parent has yet to wait for, doesn't.
bool is_process_exist(uint32_t pid);

// Returns seconds since 1970, or 0, with a log line, if there is no such process.
uint32_t get_process_start_time(uint32_t pid);

// Both return 0, or -1, with a log line, if there is no such process.
int get_process_perf_info(uint32_t pid, QOL_PROCESS_PERF_INFO* info);
int get_self_perf_info(QOL_PROCESS_PERF_INFO* info);

// Returns the figures of this process's threads, by thread id.
std::map<uint32_t, QOL_THREAD_PERF_INFO> get_threads_perf_info();

// Names the terminal's window, if standard output is a terminal.
void set_console_title(const std::string& title);

// From now on, each child of a fork() calls `begin` before its fork() returns. getpid() and
// pthread_self() may still return the parent's numbers in there. Returns 0 or an error number.
int call_in_forked_children(void (*begin)());

}  // namespace QOL_OS
