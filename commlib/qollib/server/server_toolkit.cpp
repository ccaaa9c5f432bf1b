// Two servers may start in one folder at the same time. Only one of them gets the lock of the pid
// file. It takes the lock before it writes, so the file always has the id of that server. The
// system releases the lock when the server ends, also after a crash. A pid file that nobody has
// locked is therefore out of date.
#include "commlib/qollib/server/server_toolkit.h"

#include <algorithm>
#include <cinttypes>

#include "commlib/qollib/log.h"
#include "commlib/qollib/os/error_number.h"
#include "commlib/qollib/os/file/file.h"
#include "commlib/qollib/os/net/socket.h"

using QOL_LIB::kLogDebug;
using QOL_LIB::kLogError;
using QOL_LIB::kLogInfo;

namespace {

constexpr uint32_t kAlarmRatio = 850;      // in per mille
constexpr uint64_t kLeakSize = 300 << 20;  // in bytes
constexpr int kAlarmsPerCheckpoint = 6;    // then the checkpoint moves up to the current size

uint32_t per_mille(uint64_t part, uint64_t whole) {
  return whole == 0 ? 0 : static_cast<uint32_t>(part * 1000 / whole);
}

uint64_t msec(QOL_Time_Value time) { return time.to_msec_unsigned(); }

// Returns 0 or an error number.
int lock_and_write(int file, const std::string& text) {
  if (!QOL_OS::try_lock(file)) return errno == EWOULDBLOCK ? QOL_OS::kBusy : errno;
  if (QOL_OS::ftruncate(file, text.size()) != 0) return errno;
  return QOL_OS::write(file, text.data(), text.size()) < 0 ? errno : 0;
}

}  // namespace

QOL_Server_Toolkit::~QOL_Server_Toolkit() { close_pid_file(); }

// A forked child has the same handle. If the child outlives the server, closing the handle here
// doesn't release the lock, so unlock() does. If the child ends first, it must leave the server's
// lock alone, so only the process that took the lock calls unlock().
void QOL_Server_Toolkit::close_pid_file() {
  if (pid_file_ < 0) return;
  if (pid_ == static_cast<uint32_t>(QOL_OS::getpid())) QOL_OS::unlock(pid_file_);
  QOL_OS::close(pid_file_);
}

int QOL_Server_Toolkit::out_pid_file(const std::string& base_path) {
  const std::string path = base_path + ".pid";
  const auto pid = static_cast<uint32_t>(QOL_OS::getpid());
  const int file = QOL_OS::open(path, O_RDWR | O_CREAT);
  if (const int error = file < 0 ? errno : lock_and_write(file, std::to_string(pid))) {
    if (file >= 0) QOL_OS::close(file);
    QOL_LOG(kLogError, "[TAG:][%s] open %s to write fail. errno=%d",
            "QOL_Server_Toolkit::out_pid_file", path.c_str(), error);
    return QOL_OS::posix_result(error);
  }
  close_pid_file();
  pid_file_ = file;
  pid_ = pid;
  return 0;
}

int QOL_Server_Toolkit::socket_init() { return QOL_OS::socket_init(2, 2); }

int QOL_Server_Toolkit::watchdog_step() {
  Reading reading;
  if (const int result = QOL_OS::get_self_perf_info(&reading.process)) return result;
  if (const int result = QOL_OS::get_system_perf_info(&reading.system)) return result;
  reading.threads = QOL_OS::get_threads_perf_info();
  QOL_MACHINE_INFO machine;
  QOL_OS::get_machine_info(&machine);  // if it fails, it has counted the processors all the same
  reading.processors = std::max(machine.online_processors_, 1u);
  watchdog_step(std::move(reading));
  return 0;
}

void QOL_Server_Toolkit::watchdog_step(Reading now) {
  calc_memory_ratio(now.system);
  if (previous_) {
    const Reading& before = *previous_;
    Spent spent{.elapsed = msec(now.system.uptime_ - before.system.uptime_),
                .user = msec(now.process.user_time_ - before.process.user_time_),
                .system = msec(now.process.system_time_ - before.process.system_time_),
                .idle = msec(now.system.idle_time_ - before.system.idle_time_)};
    // idle_time_ is the sum of all processors.
    spent.idle = std::min(spent.idle / now.processors, spent.elapsed);

    calc_process_cpu_ratio(now, spent, check_memory_leak(now.process.virtual_size_));
    calc_system_cpu_ratio(now, spent);
    calculation_thread_cpu_ratios(now, spent.elapsed);
    if (std::max({process_cpu_ratio_, system_cpu_ratio_, max_thread_cpu_ratio_}) >= kAlarmRatio)
      log_alarm(now, spent);
    log_system(now.system, spent);
  } else {
    mem_checkpoint_size_ = now.process.virtual_size_;
  }
  previous_ = std::move(now);
}

// Returns by how much the process has grown since the checkpoint. Logs an alarm if that is
// kLeakSize or more.
uint64_t QOL_Server_Toolkit::check_memory_leak(uint64_t size) {
  mem_checkpoint_size_ = std::min(mem_checkpoint_size_, size);
  const uint64_t growth = size - mem_checkpoint_size_;
  if (growth < kLeakSize) return growth;
  QOL_LOG(kLogError,
          "[TAG:][qollib] [WATCHDOG][PID:%u] Monitor could memory leak,mem_checkpoint_size_ "
          "=[%zu],run_mem_size_=[%zu].",
          pid_, mem_checkpoint_size_, size);
  if (++leak_alarms_ == kAlarmsPerCheckpoint) {
    mem_checkpoint_size_ = size;
    leak_alarms_ = 0;
  }
  return growth;
}

void QOL_Server_Toolkit::calc_process_cpu_ratio(const Reading& now, const Spent& spent,
                                                uint64_t growth) {
  process_cpu_ratio_ = per_mille(spent.user + spent.system, spent.elapsed);
  QOL_LOG(kLogInfo,
          "[TAG:][qollib] [WATCHDOG][PID:%u] cpu ratio[%u] totoal process user/sys[%" PRIu64
          "/%" PRIu64 "] milliseconds leave last point all/usr/sys[%" PRIu64 "/%" PRIu64 "/%" PRIu64
          "] milliseconds memory cur use/vary[%zu/%zu].",
          pid_, process_cpu_ratio_, msec(now.process.user_time_), msec(now.process.system_time_),
          spent.elapsed, spent.user, spent.system, now.process.virtual_size_, growth);
}

void QOL_Server_Toolkit::calc_system_cpu_ratio(const Reading& now, const Spent& spent) {
  // If the machine has many processors, the sum of their idle times overflows after some months.
  // The ratio then stays as it was in the last step.
  if (now.system.idle_time_ < previous_->system.idle_time_) return;
  system_cpu_ratio_ = per_mille(spent.elapsed - spent.idle, spent.elapsed);
  if (spent.elapsed == 0)
    QOL_LOG(kLogError, "[TAG:]system_uptime = %" PRIu64 ", process_start_time = %" PRIu64,
            msec(now.system.uptime_), msec(now.process.start_time_));
}

void QOL_Server_Toolkit::calculation_thread_cpu_ratios(const Reading& now, uint64_t elapsed) {
  thread_cpu_ratios_.clear();
  max_thread_cpu_ratio_ = 0;
  if (elapsed == 0) {
    QOL_LOG(kLogDebug, "[TAG:][qollib] %s last_to_now_milliseconds = 0", __func__);
    return;
  }
  for (const auto& [id, thread] : now.threads) {
    const auto before = previous_->threads.find(id);
    if (before == previous_->threads.end()) {
      QOL_LOG(kLogError, "[TAG:][qollib] %s not find thread_id:%u", __func__, id);
      continue;
    }
    const uint64_t used = msec(thread.user_time_ - before->second.user_time_) +
                          msec(thread.system_time_ - before->second.system_time_);
    const uint32_t ratio = thread_cpu_ratios_[id] = per_mille(used, elapsed);
    if (ratio > max_thread_cpu_ratio_) {
      max_thread_cpu_ratio_ = ratio;
      QOL_LOG(kLogDebug, "[TAG:][qollib] %s thread_id:%u thread_max_cpu_ratios:%u", __func__, id,
              ratio);
    }
    QOL_LOG(kLogDebug, "[TAG:][qollib] %s thread_id:%u thread_cpu_ratio:%u", __func__, id, ratio);
  }
}

void QOL_Server_Toolkit::calc_memory_ratio(const QOL_SYSTEM_PERF_INFO& system) {
  free_to_use_ = std::min(system.free_memory_, system.total_memory_);
  memory_use_ratio_ = per_mille(system.total_memory_ - free_to_use_, system.total_memory_);
}

void QOL_Server_Toolkit::log_alarm(const Reading& now, const Spent& spent) const {
  constexpr double kPercent = kAlarmRatio / 10.0;
  QOL_LOG(kLogError,
          "[TAG:][qollib] [WATCHDOG][PID:%u] point[%zu] vm_size[%zu] process cpu ratio [%f] "
          "threshold [%f], system cpu ratio[%f] threshold[%f] totoal process user/sys[%" PRIu64
          "/%" PRIu64 "] milliseconds leave last point all/usr/sys[%" PRIu64 "/%" PRIu64 "/%" PRIu64
          "] milliseconds thread cpu ratio [%f] threshold [%f].",
          pid_, mem_checkpoint_size_, now.process.virtual_size_, process_cpu_ratio_ / 10.0,
          kPercent, system_cpu_ratio_ / 10.0, kPercent, msec(now.process.user_time_),
          msec(now.process.system_time_), spent.elapsed, spent.user, spent.system,
          max_thread_cpu_ratio_ / 10.0, kPercent);
}

// The line has more figures than a reading does: the missing ones are 0. No "/" stands between
// those of "nice" and "sys". The line stays like that for programs that read the log.
void QOL_Server_Toolkit::log_system(const QOL_SYSTEM_PERF_INFO& system, const Spent& spent) const {
  QOL_LOG(kLogInfo,
          "[TAG:][qollib] [WATCHDOG][SYSTEM] cpu radio [%u] totoal "
          "usr/nice/sys/idle/iowait/hardirq/softirq [%" PRIu64 "/0%" PRIu64 "/%" PRIu64
          "/0/0/0] millisecondsleave last point all/use/idle[%" PRIu64 "/%" PRIu64 "/%" PRIu64
          "] milliseconds mem ratio[%u] [totoal/can use/free/buffer/cache] [%" PRIu64 "/%" PRIu64
          "/%" PRIu64 "/0/0] bytes ",
          system_cpu_ratio_, msec(system.user_time_), msec(system.system_time_),
          msec(system.idle_time_), spent.elapsed, spent.elapsed - spent.idle, spent.idle,
          memory_use_ratio_, system.total_memory_, free_to_use_, system.free_memory_);
}
