// QOL_LogTrace_File writes the lines of many threads to a log file.
//
//   QOL_LogTrace_File file;
//   file.initialize({.base_path = "C:\\TEMP\\kyt_sdk"});
//   file.write(QOL_OS::gettimeofday(), "one line\n");
//
// When write() returns, the line is in the file. With a writer thread, write() only copies the line
// into a buffer, and the thread writes all lines of the buffer to the file together. No line is
// dropped if the buffer is full: write() then writes the buffer's lines and its own to the file.
//
// Any thread may write. Only one thread at a time may call initialize() and stop().
#pragma once

#include <chrono>
#include <memory>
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

  // May be called again while the log is in use. The old file then takes the lines until the new
  // one can be written. If `writer_interval` is above 0, a writer thread empties the buffer that
  // often, and earlier if it fills up. Returns 0. Returns -1, and changes nothing, if the base path
  // is empty or the division is unknown. If there is no memory, throws std::bad_alloc; the log may
  // then have its new file, but no writer thread.
  int initialize(const QOL_LIB::LogFileOptions& options,
                 std::chrono::microseconds writer_interval = std::chrono::microseconds(0));

  // Writes the lines that are still in the buffer, and closes the file until the next line comes.
  void close();

  // Does the same, but lines are ignored until initialize() is called again.
  void stop();

  // If the log is divided by time, `time` decides which file the line goes to. With a writer
  // thread, the time at which the thread writes the line decides.
  void write(QOL_Time_Value time, std::string_view line);

  uint64_t keep_file_count();
  uint64_t set_keep_file_count(uint64_t count);  // returns the previous one

 private:
  void start_writer(std::chrono::microseconds interval);
  void stop_writer();
  void run_writer(std::chrono::microseconds interval);
  bool write_waiting();
  void write_to_file(QOL_Time_Value time, std::string_view lines);

  std::mutex file_mutex_;
  std::unique_ptr<QOL_LIB::RollingFile> file_;      // null before initialize() and after stop()
  std::unique_ptr<QOL_LIB::RollingFile> old_file_;  // null once file_ has taken a line
  QOL_LIB::QOL_LogTrace_Buffer waiting_;            // open while there is a writer thread
  Qol_Thread_Task writer_;
};
