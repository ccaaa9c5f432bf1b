// QOL_LogTrace_Record: one line of a log, built in place: head, message, line end.
//
//   2026-12-12 09:03:13.123456[DEBUG][PID:4120][TID:7788]the message
//
// Head and message have 4093 bytes at most: a longer message is cut off there.
#pragma once

#include <cstdarg>
#include <cstddef>
#include <cstdint>
#include <string_view>

#include "commlib/qollib/os/time/time_value.h"

namespace QOL_LIB {

// The pieces of a head, which stand in the order time, level, counters, process, thread. The two
// counters are numbers that the log's owner sets (set_head_counters() in log_trace.h). The second
// one stands before the first.
enum LogHeadPiece : int {
  kLogHeadTime = 0x1,
  kLogHeadLevel = 0x2,
  kLogHeadProcess = 0x4,
  kLogHeadThread = 0x8,
  kLogHeadSecondCounter = 0x10,
  kLogHeadFirstCounter = 0x20,
  kLogHeadUsual = kLogHeadTime | kLogHeadLevel | kLogHeadProcess | kLogHeadThread,
};

struct LogHead {
  int pieces = kLogHeadUsual;
  uint64_t first_counter = 0;
  uint64_t second_counter = 0;
};

}  // namespace QOL_LIB

class QOL_LogTrace_Record {
 public:
  // Leaves the bytes of text_ as they are. Most lines need few of them, and clearing all of them
  // would cost more than the line.
  QOL_LogTrace_Record() {}

  void format(const QOL_LIB::LogHead& head, int level, QOL_Time_Value time, const char* format,
              va_list arguments);

  void end_line() { text_[length_++] = '\n'; }

  std::string_view text() const { return {text_, length_}; }

 private:
  static constexpr size_t kMostText = 4093;

  void add_head(const QOL_LIB::LogHead& head, int level, QOL_Time_Value time);
  void add(std::string_view text);
  void add_number(const char* before, uint64_t number);

  size_t length_ = 0;
  char text_[kMostText + 1];  // the last byte is for vsnprintf()'s NUL, and then for the line end
};
