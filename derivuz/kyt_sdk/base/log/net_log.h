// KytSdkNetLogMsg: the log of the process while the library runs. It can also send the library's
// lines to the backend.
//
// Code that logs needs only log.h. init_log() (settings/log_opening.h) opens this log.
#pragma once

#include <cstdarg>

#include "commlib/qollib/log/log_trace.h"

namespace kyt_sdk_impl {

class KytSdkNetLogMsg : public QOL_Trace_LogMsg {
 public:
  // A flag for log_output(), beside those of QOL_LIB::LogOutput: lines also go to the backend.
  static constexpr int kLogToBackend = 16;

  // Returns the only object. The first call makes it, and installs it as the log of the process.
  static KytSdkNetLogMsg& instance();

  void write_line(QOL_Time_Value time, std::string_view line, int level) override;
};

// Does what kyt_sdk_log_msg() does, with the arguments in a list.
void kyt_sdk_vlog_msg(int level, const char* format, va_list arguments);

}  // namespace kyt_sdk_impl
