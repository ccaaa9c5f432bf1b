// Who holds the file's mutex writes, and first what waits in the buffer. So the lines of a thread
// stay in their order whichever way each of them takes:
//
//   - With a writer thread, a line goes into the buffer, whose own lock is held for a copy only. A
//     disk that hangs stops the writer thread, and others only once the buffer is full.
//   - A line that doesn't fit, or finds the buffer closed, is written by the thread that brings it,
//     after those before it. A buffer that is being closed takes no line that nobody would fetch:
//     stop_writer() looks into it once more after the writer thread's end.
#include "commlib/qollib/log/log_file.h"

#include <new>

#include "commlib/qollib/os/time/clock.h"

int QOL_LogTrace_File::initialize(const QOL_LIB::LogFileOptions& options,
                                  std::chrono::microseconds writer_interval) {
  {
    const std::lock_guard guard(file_mutex_);
    write_waiting();  // to the file that it was meant for
    if (file_.open(options) != 0) return -1;
  }
  stop_writer();
  if (writer_interval.count() > 0) start_writer(writer_interval);
  return 0;
}

void QOL_LogTrace_File::stop() {
  stop_writer();
  const std::lock_guard guard(file_mutex_);
  file_.close();
}

void QOL_LogTrace_File::write(QOL_Time_Value time, std::string_view line) {
  if (line.empty() || waiting_.put(line)) return;
  const std::lock_guard guard(file_mutex_);
  if (write_waiting()) time = QOL_OS::gettimeofday();  // the same file for both
  file_.write(time, line);
}

uint64_t QOL_LogTrace_File::keep_file_count() {
  const std::lock_guard guard(file_mutex_);
  return file_.keep_count();
}

uint64_t QOL_LogTrace_File::set_keep_file_count(uint64_t count) {
  const std::lock_guard guard(file_mutex_);
  const uint64_t previous = file_.keep_count();
  file_.set_keep_count(count, QOL_OS::gettimeofday());
  return previous;
}

void QOL_LogTrace_File::start_writer(std::chrono::microseconds interval) {
  {
    const std::lock_guard guard(file_mutex_);
    waiting_.open();
  }
  if (writer_.start_thread([=, this] { run_writer(interval); }) != 0)
    stop_writer();  // every line is written at once, then
}

void QOL_LogTrace_File::stop_writer() {
  waiting_.close();
  writer_.join_thread();
  const std::lock_guard guard(file_mutex_);
  write_waiting();
}

void QOL_LogTrace_File::run_writer(std::chrono::microseconds interval) {
  while (waiting_.wait(interval)) {
    const std::lock_guard guard(file_mutex_);
    write_waiting();
  }
}

// The caller holds the file's mutex. Whether there was anything.
bool QOL_LogTrace_File::write_waiting() {
  const std::string_view lines = waiting_.take();
  try {
    if (!lines.empty()) file_.write(QOL_OS::gettimeofday(), lines);
  } catch (const std::bad_alloc&) {
    // The lines are lost, as on a full disk. The writer thread and the destructor must go on.
  }
  return !lines.empty();
}
