/*
 * Hands log lines to the installed sink and holds back repeated ones. The macros check the level
 * first, but vlog_line() still looks for a sink, so a line that meets none is dropped.
 */
#include "commlib/qollib/log.h"

#include "commlib/qollib/os/time/clock.h"

namespace QOL_LIB {
namespace {

std::atomic<LogSink> installed_sink{nullptr};

}  // namespace

std::atomic<int> lowest_log_level{kLogOff};

void set_log_sink(LogSink sink, int lowest_level) {
  if (!sink) lowest_level = kLogOff;
  installed_sink.store(sink, std::memory_order_release);
  lowest_log_level.store(lowest_level, std::memory_order_release);
}

void log_line(int level, const char* format, ...) {
  va_list arguments;
  va_start(arguments, format);
  vlog_line(level, format, arguments);
  va_end(arguments);
}

void vlog_line(int level, const char* format, va_list arguments) {
  if (const LogSink sink = installed_sink.load(std::memory_order_acquire)) {
    sink(level, format, arguments);
  }
}

bool LogThrottle::admit(uint32_t* quiet_seconds) {
  const int64_t now = QOL_OS::get_uptime().seconds();
  int64_t last = last_second_.load(std::memory_order_relaxed);
  if (now - last < kWindowSeconds) {
    lines_.fetch_add(1, std::memory_order_relaxed);
    return false;
  }
  // If several threads arrive here at the same time, only the one that changes last_second_ writes.
  if (!last_second_.compare_exchange_strong(last, now, std::memory_order_relaxed)) return false;
  // The 1 counts the line about to be written. After a line at second 10 and two held back at 11
  // and 12, `held` is 3, and a line at 16 reports 6 seconds. The very first line finds 0 and
  // reports none.
  const uint32_t held = lines_.exchange(1, std::memory_order_relaxed);
  *quiet_seconds = held > 1 ? static_cast<uint32_t>(now - last) : 0;
  return true;
}

}  // namespace QOL_LIB
