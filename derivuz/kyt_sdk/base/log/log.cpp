#include "derivuz/kyt_sdk/base/log/log.h"

#include "derivuz/kyt_sdk/base/log/net_log.h"

namespace kyt_sdk_impl {

void kyt_sdk_log_msg(int level, const char* format, ...) {
  va_list arguments;
  va_start(arguments, format);
  kyt_sdk_vlog_msg(level, format, arguments);
  va_end(arguments);
}

void kyt_sdk_log_msg_local(int level, const char* format, ...) {
  const LocalLogScope local;
  va_list arguments;
  va_start(arguments, format);
  kyt_sdk_vlog_msg(level, format, arguments);
  va_end(arguments);
}

int& LocalLogScope::depth() {
  thread_local int depth = 0;
  return depth;
}

}  // namespace kyt_sdk_impl
