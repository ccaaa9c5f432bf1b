#include "commlib/qollib/os/process.h"

#include <errno.h>
#include <pthread.h>
#include <stdio.h>
#include <string.h>
#include <sys/auxv.h>

#include <algorithm>
#include <atomic>
#include <filesystem>
#include <memory>
#include <string_view>

#include "commlib/qollib/log.h"
#include "commlib/qollib/os/file/directory.h"
#include "commlib/qollib/os/machine.h"
#include "commlib/qollib/os/time/clock.h"

namespace QOL_OS {
namespace {

// What /proc/PID/stat tells. Times are in ticks.
struct ProcessStat {
  char state;
  unsigned long long user, system, started, resident_pages;
  long nice;
};

constexpr char kOwnProgram[] = "/proc/self/exe";
constexpr char kOwnThreads[] = "/proc/self/task";

bool read_stat(uint32_t id, ProcessStat* stat, const char* folder = "/proc") {
  char path[48], line[1024];
  snprintf(path, sizeof(path), "%s/%u/stat", folder, id);
  const std::unique_ptr<FILE, int (*)(FILE*)> file(fopen(path, "re"), fclose);
  if (!file || !fgets(line, sizeof(line), file.get())) return false;
  // The name stands in brackets and may hold anything, brackets included.
  const char* after_name = strrchr(line, ')');
  return after_name && sscanf(after_name,
                              ") %c %*d %*d %*d %*d %*d %*u %*u %*u %*u %*u %llu %llu %*d %*d %*d "
                              "%ld %*d %*d %llu %*u %llu",
                              &stat->state, &stat->user, &stat->system, &stat->nice, &stat->started,
                              &stat->resident_pages) == 6;
}

QOL_Time_Value start_time(const ProcessStat& stat) {
  return QOL_Time_Value(QOL_Time_Value(get_btime()).duration() + ticks(stat.started).duration());
}

// 0 until it is asked for. Threads that ask at the same time all store the same number. A forked
// child sets it back to 0 before its fork() returns.
std::atomic<pid_t> own_pid{0};

}  // namespace

std::string get_program_path() {
  // The system adds this to the path once an update has replaced the file.
  constexpr std::string_view kMark = " (deleted)";
  std::error_code error;
  std::string path = std::filesystem::read_symlink(kOwnProgram, error).string();
  if (path.ends_with(kMark) && !std::filesystem::exists(path, error))
    path.resize(path.size() - kMark.size());
  return path;
}

std::string get_called_program_path() {
  std::error_code error;
  const auto* called = reinterpret_cast<const char*>(getauxval(AT_EXECFN));
  const auto path = (std::filesystem::path(getcwd()) / (called ? called : "")).lexically_normal();
  return std::filesystem::equivalent(path, kOwnProgram, error) ? path.string() : get_program_path();
}

pid_t getpid() {
  pid_t pid = own_pid.load(std::memory_order_relaxed);
  if (pid == 0) {
    static const int forgets_in_child [[maybe_unused]] =
        pthread_atfork(nullptr, nullptr, [] { own_pid = 0; });
    own_pid = pid = ::getpid();
  }
  return pid;
}

sighandler_t signal(int number, sighandler_t handler) {
#ifdef __SANITIZE_THREAD__
  // The sanitiser makes a thread's list of pending signals in its first wait, and loses a signal
  // that comes just then. So the first wait is over before there is a handler.
  ::usleep(0);
#endif
  return number == 0 ? nullptr : ::signal(number, handler);
}

void keeping_signal(int number, void (*work)()) {
  struct sigaction before {};
  sigaction(number, nullptr, &before);
  work();
  sigaction(number, &before, nullptr);
}

bool is_process_exist(uint32_t pid) {
  ProcessStat stat;
  return read_stat(pid, &stat) && stat.state != 'Z' && stat.state != 'X';
}

uint32_t get_process_start_time(uint32_t pid) {
  ProcessStat stat;
  if (read_stat(pid, &stat)) return start_time(stat).seconds();
  QOL_LOG(QOL_LIB::kLogError, "[TAG:][%s] openprocess fail. errno=%d",
          "QOL_OS::get_process_start_time", errno);
  return 0;
}

int get_process_perf_info(uint32_t pid, QOL_PROCESS_PERF_INFO* info) {
  info->pid_ = pid;
  ProcessStat stat;
  if (!read_stat(pid, &stat)) {
    QOL_LOG(QOL_LIB::kLogError, "[TAG:][qollib] OpenProcess error, reson is:%u.", errno);
    return -1;
  }
  info->start_time_ = start_time(stat);
  info->running_time_ = QOL_Time_Value(std::max(
      gettimeofday().duration() - info->start_time_.duration(), std::chrono::microseconds(0)));
  info->system_time_ = ticks(stat.system);
  info->user_time_ = ticks(stat.user);
  info->nice_ = static_cast<int32_t>(stat.nice);
  info->resident_size_ = stat.resident_pages * static_cast<uint64_t>(sysconf(_SC_PAGESIZE));
  info->virtual_size_ = info->resident_size_;
  return 0;
}

int get_self_perf_info(QOL_PROCESS_PERF_INFO* info) {
  return get_process_perf_info(getpid(), info);
}

std::map<uint32_t, QOL_THREAD_PERF_INFO> get_threads_perf_info() {
  std::map<uint32_t, QOL_THREAD_PERF_INFO> threads;
  for (const std::string& name : names_in(kOwnThreads)) {
    const auto id = static_cast<uint32_t>(atoi(name.c_str()));
    ProcessStat stat;
    if (read_stat(id, &stat, kOwnThreads)) threads[id] = {ticks(stat.system), ticks(stat.user)};
  }
  return threads;
}

void set_console_title(const std::string& title) {
  if (isatty(STDOUT_FILENO)) dprintf(STDOUT_FILENO, "\033]0;%s\007", title.c_str());
}

int call_in_forked_children(void (*begin)()) { return pthread_atfork(nullptr, nullptr, begin); }

}  // namespace QOL_OS
