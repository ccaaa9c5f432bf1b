// The log line for lock operations that fail: all write the same one.
#pragma once

namespace QOL_LIB {

void log_lock_failure(int result, const char* owner, const char* operation, const char* call,
                      const char* file, int line);

// Returns whether `result` is 0. If it isn't, writes the line, which says that `call` returned it
// to `owner`::`operation`.
inline bool lock_succeeded(int result, const char* owner, const char* operation, const char* call,
                           const char* file = __builtin_FILE(), int line = __builtin_LINE()) {
  if (result != 0) [[unlikely]] {
    log_lock_failure(result, owner, operation, call, file, line);
  }
  return result == 0;
}

}  // namespace QOL_LIB
