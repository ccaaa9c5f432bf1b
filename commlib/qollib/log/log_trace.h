// QOL_Trace_LogMsg: a log that builds its lines from printf formats. One of them is the
// log of the process: it receives what is written with QOL_LOG (log.h).
//
//   auto* log = new QOL_Trace_LogMsg;
//   log->initialize(QOL_LIB::kLogToFile, {.base_path = "C:\\TEMP\\kyt_sdk"});
//   QOL_Trace_LogMsg::instance(log);
//
// Any thread may log and change the settings, but only one at a time may call initialize() or
// finalize().
#pragma once

#include <atomic>
#include <cstdarg>
#include <string_view>

#include "commlib/qollib/log.h"
#include "commlib/qollib/log/log_output.h"
#include "commlib/qollib/log/log_record.h"

class QOL_Trace_LogMsg : public QOL_LogTrace_Basic {
 public:
  ~QOL_Trace_LogMsg() override;  // no thread may still be logging to this object

  // Returns the process's log. If there is none, makes one that writes nothing.
  static QOL_Trace_LogMsg* instance();

  // Makes `log`, which must not be null, the process's log, and returns it. The caller still owns
  // it, and the previous one.
  static QOL_Trace_LogMsg* instance(QOL_Trace_LogMsg* log);

  void log_printf(int level, const char* format, ...) __attribute__((format(printf, 3, 4)));
  void vlog(int level, const char* format, va_list arguments);

  // Returns whether vlog() writes lines of this level.
  bool is_level_enabled(int level) const;

  // Builds the line that vlog() would write: for derived classes that also send it to another
  // place.
  void build_record(int level, QOL_Time_Value time, const char* format, va_list arguments,
                    QOL_LogTrace_Record* record) const;

  int log_level() const { return level_.load(std::memory_order_relaxed); }
  int set_log_level(int level);  // returns the previous one
  void enable() { set_enabled(true); }
  void disable() { set_enabled(false); }

  int head_record_flags() const { return head_pieces_.load(std::memory_order_relaxed); }
  void set_head_record_flags(int pieces) { head_pieces_ = pieces; }
  void set_head_counters(uint64_t first, uint64_t second);

  // Sets whether a line end is added to each line. Without this call, it is.
  void set_newline(bool newline) { newline_ = newline; }

 protected:
  void output_changed() override { tell_log_front(); }

 private:
  void set_enabled(bool enabled);
  void tell_log_front() const;

  std::atomic<int> level_{QOL_LIB::kLogDebug};
  std::atomic<bool> enabled_{true};
  std::atomic<bool> newline_{true};
  std::atomic<int> head_pieces_{QOL_LIB::kLogHeadUsual};
  std::atomic<uint64_t> first_counter_{0};
  std::atomic<uint64_t> second_counter_{0};
};
