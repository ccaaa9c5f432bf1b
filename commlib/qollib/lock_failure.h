// The one log line of every lock operation that fails.
#pragma once

#include <source_location>

void log_lock_failure(int result, const char* owner, const char* operation, const char* call,
                      const std::source_location& where);

// Whether `result` is success. Otherwise the line says that `call` returned it to
// `owner`::`operation`.
inline bool lock_succeeded(int result, const char* owner, const char* operation, const char* call,
                           const std::source_location& where = std::source_location::current()) {
  if (result != 0) [[unlikely]]
    log_lock_failure(result, owner, operation, call, where);
  return result == 0;
}
