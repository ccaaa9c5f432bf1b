// The log front: the one header that everybody includes to write a log line.
//
//   QOL_LOG(QOL_LIB::kLogError, "[TAG:][qollib] bind to port %u failed", port);
//   QOL_LOG_LIMITED(QOL_LIB::kLogError, "[TAG:][frame] short frame from %s", peer);
//
// It knows nothing of files, locks or formats: whoever owns the process's log
// installs itself with set_log_sink(). Until then, and below the level in force,
// a statement costs one comparison and its arguments are not evaluated.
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

// Sends the lines of `lowest_level` and above to `sink`. Call it again to change
// the level; a null sink or kLogOff silences the log. The sink must stay callable
// for good, since another thread may have just read it.
void set_log_sink(LogSink sink, int lowest_level);

extern std::atomic<int> lowest_log_level;

inline bool log_enabled(int level) {
  return level >= lowest_log_level.load(std::memory_order_relaxed);
}

void log_line(int level, const char* format, ...) __attribute__((format(printf, 2, 3)));
void vlog_line(int level, const char* format, va_list arguments);

// LogThrottle lets one call site write at most once in five seconds.
class LogThrottle {
 public:
  // Whether this line is written. `quiet_seconds` is above 0 when lines were held
  // back since the last one: the caller says so first.
  bool admit(uint32_t* quiet_seconds);

 private:
  static constexpr int64_t kWindowSeconds = 5;

  std::atomic<int64_t> last_second_{-kWindowSeconds};
  std::atomic<uint32_t> lines_{0};  // since then, the one that was written included
};

}  // namespace QOL_LIB

// Runs the statements that write a line of this level. Its arguments may take memory too.
#define QOL_LOG_STATEMENTS(level, ...)  \
  do {                                  \
    if (QOL_LIB::log_enabled(level)) {  \
      try {                             \
        __VA_ARGS__;                    \
      } catch (const std::exception&) { \
      }                                 \
    }                                   \
  } while (0)

// The same for a line that `write` writes at most once in five seconds. `held_back` is the format
// that tells for how many seconds it was not.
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
