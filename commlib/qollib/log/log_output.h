// QOL_LogTrace_Basic: where finished lines go: a log file, the console, or both.
//
//   QOL_LogTrace_Basic bills;
//   bills.initialize(QOL_LIB::kLogToFile, {.base_path = "C:\\TEMP\\bill"});
//   bills.write_line(QOL_OS::gettimeofday(), "5043|...|\n", QOL_LIB::kLogInfo);
//
// It writes nowhere until it is told to: the console is the host's. Any thread may use it.
#pragma once

#include <atomic>
#include <string_view>

#include "commlib/qollib/log/log_file.h"

namespace QOL_LIB {

// Added together; 0 is no output. The number 8, a debugger's window, has no meaning here.
enum LogOutput : int {
  kLogToFile = 1,
  kLogToConsole = 2,  // standard output; from kLogError on, standard error
  kLogToStandardError = 4,
};

}  // namespace QOL_LIB

class QOL_LogTrace_Basic : public QOL_NON_Copyable {
 public:
  virtual ~QOL_LogTrace_Basic() = default;

  // Sets the output and, with kLogToFile, the file. To change a log in use, call it again:
  // no line is lost in between. -1 when the options name no file.
  int initialize(int output, const QOL_LIB::LogFileOptions& file = {},
                 std::chrono::microseconds writer_interval = std::chrono::microseconds(0));

  // Writes what waits, closes the file, and is silent from then on.
  void finalize();

  // `time` is the line's own; see QOL_LogTrace_File. A log that also sends its lines
  // elsewhere does more here.
  virtual void write_line(QOL_Time_Value time, std::string_view line, int level);

  int log_output() const { return output_.load(std::memory_order_relaxed); }
  int set_log_output(int output);  // gives the previous one

  uint64_t keep_file_count() { return file_.keep_file_count(); }
  uint64_t set_keep_file_count(uint64_t count) { return file_.set_keep_file_count(count); }

 protected:
  virtual void output_changed() {}

 private:
  std::atomic<int> output_{0};
  QOL_LogTrace_File file_;
};
