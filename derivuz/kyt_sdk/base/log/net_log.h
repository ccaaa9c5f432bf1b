// KytSdkNetLogMsg: the log of the process while the SDK runs. It writes like any other
// log and also sends the SDK's own lines to the backend when that is switched on.
//
// Code that logs needs only log.h; init_log() (log_opening.h) sets this one up.
#pragma once

#include <cstdarg>

#include "commlib/qollib/log/log_trace.h"

namespace kyt_sdk_impl {

class KytSdkNetLogMsg : public QOL_Trace_LogMsg {
 public:
  // One more place where lines can go; the others are QOL_LIB::LogOutput.
  static constexpr int kLogToBackend = 16;

  // The one log, made and installed as the process's on first use.
  static KytSdkNetLogMsg& instance();

  void write_line(QOL_Time_Value time, std::string_view line, int level) override;
};

// kyt_sdk_log_msg() with its arguments in a list.
void kyt_sdk_vlog_msg(int level, const char* format, va_list arguments);

}  // namespace kyt_sdk_impl
