#include "derivuz/kyt_sdk/base/process/guarded.h"

#include <iterator>
#include <string_view>

#include "derivuz/kyt_sdk/base/log/log.h"

namespace kyt_sdk_impl {

void log_exception(const char* function, const char* reason) {
  // The failures are spread over many throttles. While memory is short, every packet may fail, and
  // with one throttle for all, that would hide the other failures.
  static QOL_LIB::LogThrottle throttles[251];
  const std::hash<std::string_view> hash;
  uint32_t quiet_seconds = 0;
  if (throttles[(hash(function) ^ hash(reason)) % std::size(throttles)].admit(&quiet_seconds)) {
    SDK_LOG_AS(kLogError, function, "failed: %s", reason);
  }
}

}  // namespace kyt_sdk_impl
