#include "derivuz/kyt_sdk/base/log/net_log.h"

#include <utility>

#include "derivuz/kyt_sdk/base/log/log.h"
#include "derivuz/kyt_sdk/base/log/log_shipping.h"
#include "derivuz/kyt_sdk/base/log/one_line.h"

namespace kyt_sdk_impl {
namespace {

// Whether the line that this thread is writing may be sent to the backend. The lines that commlib/
// writes with QOL_LOG may not: sending uses that code, so each of them could cause another one.
thread_local bool line_may_travel = false;

}  // namespace

KytSdkNetLogMsg& KytSdkNetLogMsg::instance() {
  static KytSdkNetLogMsg* const log = [] {
    auto* const made = new KytSdkNetLogMsg;  // never destroyed: threads log until the process ends
    QOL_Trace_LogMsg::instance(made);
    return made;
  }();
  return *log;
}

void KytSdkNetLogMsg::write_line(QOL_Time_Value time, std::string_view line, int level) {
  std::string room;
  line = one_line(line, &room);
  QOL_Trace_LogMsg::write_line(time, line, level);
  // This is reset before the line is sent, since commlib/ may log meanwhile.
  const bool may_travel = std::exchange(line_may_travel, false);
  if (!(log_output() & kLogToBackend) || !may_travel) return;
  if (line.ends_with('\n')) line.remove_suffix(1);
  ship_log_line(level, time.seconds(), line);
}

void kyt_sdk_vlog_msg(int level, const char* format, va_list arguments) {
  if (!QOL_LIB::log_enabled(level)) return;
  line_may_travel = !LocalLogScope::active();
  QOL_LIB::vlog_line(level, format, arguments);
  line_may_travel = false;
}

}  // namespace kyt_sdk_impl
