// The log front: the one header that everybody includes to write a log line.
//
//   QOL_LOG(QOL_LIB::kLogError, "[TAG:][qollib] bind to port %u failed", port);
//   QOL_LOG_LIMITED(QOL_LIB::kLogError, "[TAG:][frame] short frame from %s", peer);
//
// Most lines of commlib/ begin with "[TAG:]" and, in brackets, the folder or the function that
// writes them. Programs search the log for the texts of old lines: never change these texts, not
// even a misspelt word.
//
// This header knows nothing of files or locks. The owner of the process's log calls
// set_log_sink() with the function that writes the lines. Until then, and for levels that are not
// logged, a statement costs one comparison, and its arguments are not evaluated.
//
// Logging never throws: a line for which there is no memory is lost.
#pragma once

#include <atomic>
#include <cstdarg>
#include <cstdint>
#include <exception>

namespace QOL_LIB {

enum LogLevel : int {
  kLogTrace = 1,
  kLogDebug = 2,
  kLogInfo = 3,
  kLogError = 4,
  kLogAlert = 5,
  kLogFatal = 6,
  kLogOff = 7,
};

using LogSink = void (*)(int level, const char* format, va_list arguments);

// Sends the lines of `lowest_level` and above to `sink`. Call it again to change the level. A null
// sink or kLogOff silences the log. The function must exist until the process ends: another thread
// may be about to call it even after it was replaced. It must also leave errno as it is, since
// callers read errno after they have logged.
void set_log_sink(LogSink sink, int lowest_level);

extern std::atomic<int> lowest_log_level;

inline bool log_enabled(int level) {
  return level >= lowest_log_level.load(std::memory_order_relaxed);
}

void log_line(int level, const char* format, ...) __attribute__((format(printf, 2, 3)));
void vlog_line(int level, const char* format, va_list arguments);

// LogThrottle lets one place in the code write a line at most once in five seconds.
class LogThrottle {
 public:
  // Returns whether this line is written. If other lines were held back before it, sets
  // `quiet_seconds` to the time since the last written line, and otherwise to 0. The caller logs
  // that time first.
  bool admit(uint32_t* quiet_seconds);

 private:
  static constexpr int64_t kWindowSeconds = 5;

  std::atomic<int64_t> last_second_{-kWindowSeconds};  // when a line was written, in uptime
  std::atomic<uint32_t> lines_{0};                     // that line, and those held back after it
};

}  // namespace QOL_LIB

// Runs the statements that write a line, if its level is logged. If the statements or the line's
// arguments throw, for example because there is no memory, the line is lost.
#define QOL_LOG_STATEMENTS(level, ...)  \
  do {                                  \
    if (QOL_LIB::log_enabled(level)) {  \
      try {                             \
        __VA_ARGS__;                    \
      } catch (const std::exception&) { \
      }                                 \
    }                                   \
  } while (0)

// Writes a line with the function `write`, at most once in five seconds. If lines were held back in
// between, a line with the format `held_back` comes first: it tells for how many seconds.
#define QOL_LOG_THROTTLED(write, held_back, level, ...)              \
  QOL_LOG_STATEMENTS(level, {                                        \
    static QOL_LIB::LogThrottle throttle;                            \
    uint32_t quiet_seconds = 0;                                      \
    if (throttle.admit(&quiet_seconds)) {                            \
      if (quiet_seconds > 0) write(level, held_back, quiet_seconds); \
      write(level, __VA_ARGS__);                                     \
    }                                                                \
  })

#define QOL_LOG(level, ...) QOL_LOG_STATEMENTS(level, QOL_LIB::log_line(level, __VA_ARGS__))

#define QOL_LOG_LIMITED(level, ...)                                                          \
  QOL_LOG_THROTTLED(QOL_LIB::log_line, "[TAG:]last %u second, more log is not print", level, \
                    __VA_ARGS__)
