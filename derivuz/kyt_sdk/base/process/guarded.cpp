#include "derivuz/kyt_sdk/base/process/guarded.h"

#include "derivuz/kyt_sdk/base/log/log.h"

namespace kyt_sdk_impl {

void log_exception(const char* function, const char* reason) {
  SDK_LOG_AS(kLogError, function, "failed: %s", reason);
}

void log_exception_limited(const char* function, const char* reason) {
  SDK_LOG_BARE_LIMITED(kLogError, "[%s] failed: %s", function, reason);
}

}  // namespace kyt_sdk_impl
