// A thread may log while another one changes the settings. The line then follows the old settings
// or the new ones.
//
// The log's front (log.h) has a copy of the level, so that a suppressed line costs one comparison.
// tell_log_front() reads the level and sets the copy under one lock. Without the lock, two threads
// that change the level at the same time could leave the older level in the copy.
#include "commlib/qollib/log/log_trace.h"

#include <errno.h>

#include <mutex>

#include "commlib/qollib/os/time/clock.h"

namespace {

std::atomic<QOL_Trace_LogMsg*> process_log{nullptr};

void write_to_process_log(int level, const char* format, va_list arguments) {
  if (QOL_Trace_LogMsg* log = process_log.load(std::memory_order_acquire)) {
    log->vlog(level, format, arguments);
  }
}

}  // namespace

QOL_Trace_LogMsg::~QOL_Trace_LogMsg() {
  QOL_Trace_LogMsg* self = this;
  if (process_log.compare_exchange_strong(self, nullptr)) {
    QOL_LIB::set_log_sink(nullptr, QOL_LIB::kLogOff);
  }
}

QOL_Trace_LogMsg* QOL_Trace_LogMsg::instance() {
  if (QOL_Trace_LogMsg* log = process_log.load(std::memory_order_acquire)) return log;
  // Never deleted: any thread may log until the process ends.
  static QOL_Trace_LogMsg* const silent = new QOL_Trace_LogMsg;
  QOL_Trace_LogMsg* log = nullptr;
  return process_log.compare_exchange_strong(log, silent) ? silent : log;
}

QOL_Trace_LogMsg* QOL_Trace_LogMsg::instance(QOL_Trace_LogMsg* log) {
  process_log.store(log, std::memory_order_release);
  log->tell_log_front();
  return log;
}

void QOL_Trace_LogMsg::log_printf(int level, const char* format, ...) {
  va_list arguments;
  va_start(arguments, format);
  vlog(level, format, arguments);
  va_end(arguments);
}

void QOL_Trace_LogMsg::vlog(int level, const char* format, va_list arguments) {
  if (!is_level_enabled(level)) return;
  const int callers_errno = errno;  // the caller may read errno after it has logged
  const QOL_Time_Value now = QOL_OS::gettimeofday();
  QOL_LogTrace_Record record;
  build_record(level, now, format, arguments, &record);
  try {
    write_line(now, record.text(), level);
  } catch (const std::exception&) {
    // The line is lost. A line about that would be lost, too.
  }
  errno = callers_errno;
}

bool QOL_Trace_LogMsg::is_level_enabled(int level) const {
  return level >= log_level() && log_output() != 0 && enabled_.load(std::memory_order_relaxed);
}

void QOL_Trace_LogMsg::build_record(int level, QOL_Time_Value time, const char* format,
                                    va_list arguments, QOL_LogTrace_Record* record) const {
  record->format({head_record_flags(), first_counter_, second_counter_}, level, time, format,
                 arguments);
  if (newline_.load(std::memory_order_relaxed)) record->end_line();
}

int QOL_Trace_LogMsg::set_log_level(int level) {
  const int previous = level_.exchange(level);
  tell_log_front();
  return previous;
}

void QOL_Trace_LogMsg::set_enabled(bool enabled) {
  enabled_ = enabled;
  tell_log_front();
}

void QOL_Trace_LogMsg::set_head_counters(uint64_t first, uint64_t second) {
  first_counter_ = first;
  second_counter_ = second;
}

void QOL_Trace_LogMsg::tell_log_front() const {
  static std::mutex telling;
  const std::lock_guard guard(telling);
  if (process_log.load(std::memory_order_acquire) != this) return;
  const bool writes = log_output() != 0 && enabled_;
  QOL_LIB::set_log_sink(write_to_process_log, writes ? log_level() : int{QOL_LIB::kLogOff});
}
