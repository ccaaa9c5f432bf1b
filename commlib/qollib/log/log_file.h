// QOL_LogTrace_File writes the lines of many threads to a log file.
//
//   QOL_LogTrace_File file;
//   file.initialize({.base_path = "C:\\TEMP\\kyt_sdk"});
//   file.write(QOL_OS::gettimeofday(), "one line\n");
//
// A line is in the file when write() returns. With a writer thread, write() only puts
// it down in memory, and one write to the file takes all lines that wait. No line is
// dropped: when too many wait, write() empties the queue itself.
//
// Any thread may write; one at a time changes the settings.
#pragma once

#include <chrono>
#include <mutex>
#include <string_view>

#include "commlib/qollib/log/log_buffer.h"
#include "commlib/qollib/log/rolling_file.h"
#include "commlib/qollib/non_copyable.h"
#include "commlib/qollib/thread/thread_task.h"

class QOL_LogTrace_File : public QOL_NON_Copyable {
 public:
  QOL_LogTrace_File() = default;
  ~QOL_LogTrace_File() { stop(); }

  // Also changes a log in use. With an interval, a writer thread empties the queue that
  // often, or as soon as much waits. -1, and no change, without a base path or with an
  // unknown division.
  int initialize(const QOL_LIB::LogFileOptions& options,
                 std::chrono::microseconds writer_interval = std::chrono::microseconds(0));

  // Writes what waits and closes the file. Later lines go nowhere.
  void stop();

  // The time says which file the line belongs to, where files are divided by time; with
  // a writer thread, that of its writing does.
  void write(QOL_Time_Value time, std::string_view line);

  uint64_t keep_file_count();
  uint64_t set_keep_file_count(uint64_t count);  // gives the previous one

 private:
  void start_writer(std::chrono::microseconds interval);
  void stop_writer();
  void run_writer(std::chrono::microseconds interval);
  bool write_waiting();

  std::mutex file_mutex_;
  QOL_LIB::RollingFile file_;
  QOL_LIB::QOL_LogTrace_Buffer waiting_;  // open while there is a writer thread
  Qol_Thread_Task writer_;
};
