// QOL_LogTrace_Basic writes finished lines to a log file, to the console, or to both.
//
//   QOL_LogTrace_Basic bills;
//   bills.initialize(QOL_LIB::kLogToFile, {.base_path = "C:\\TEMP\\bill"});
//   bills.write_line(QOL_OS::gettimeofday(), "5043|...|\n", QOL_LIB::kLogInfo);
//
// At first it writes nothing, not even to the console, which belongs to the program that uses the
// library. Any thread may use it, but only one at a time may call initialize() or finalize().
#pragma once

#include <atomic>
#include <string_view>

#include "commlib/qollib/log/log_file.h"

namespace QOL_LIB {

// These numbers can be added; 0 means no output. Lines for which the console has no room are lost.
// Settings may also hold 8, a debugger's window: there is none here, so it does nothing.
enum LogOutput : int {
  kLogToFile = 1,
  kLogToConsole = 2,  // standard output; from kLogError on, standard error
  kLogToStandardError = 4,
};

}  // namespace QOL_LIB

class QOL_LogTrace_Basic : public QOL_NON_Copyable {
 public:
  virtual ~QOL_LogTrace_Basic() = default;

  // Sets the output and, with kLogToFile, the file. Call it again to change a log in use: no line
  // is lost. Returns 0, or -1 if QOL_LogTrace_File refuses the options.
  int initialize(int output, const QOL_LIB::LogFileOptions& file = {},
                 std::chrono::microseconds writer_interval = std::chrono::microseconds(0));

  // Writes all lines to the file, and closes it. Later lines are ignored.
  void finalize();

  // Closes the file until the next line comes. While it is open, its room on the disk stays in use
  // even if somebody deletes it.
  void close_file() { file_.close(); }

  // `time` is when the line was made (see QOL_LogTrace_File::write()). A derived class that also
  // sends its lines to another place overrides this function.
  virtual void write_line(QOL_Time_Value time, std::string_view line, int level);

  int log_output() const { return output_.load(std::memory_order_relaxed); }
  int set_log_output(int output);  // returns the previous one

  uint64_t keep_file_count() { return file_.keep_file_count(); }
  uint64_t set_keep_file_count(uint64_t count) { return file_.set_keep_file_count(count); }

 protected:
  virtual void output_changed() {}  // called after each change of the output

 private:
  std::atomic<int> output_{0};
  QOL_LogTrace_File file_;
};
