#include "derivuz/kyt_sdk/base/process/guarded.h"

#include "derivuz/kyt_sdk/base/log/log.h"

namespace kyt_sdk_impl {

void log_exception(const char* function, const char* reason) {
  SDK_LOG_AS(kLogError, function, "failed: %s", reason);
}

}  // namespace kyt_sdk_impl
