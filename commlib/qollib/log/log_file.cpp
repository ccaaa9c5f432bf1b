// A line takes one of two ways into the file:
//
//   - With a writer thread, the line goes into the buffer, whose own lock is only held for a copy.
//     A disk that hangs stops the writer thread, but no other thread until the buffer is full.
//   - If the line doesn't fit into the buffer, or if the buffer is closed, the thread that calls
//     write() writes the line itself.
//
// A thread that writes to the file holds file_mutex_, and always writes the lines in the buffer
// first. So the lines of each thread stay in their order. stop_writer() empties the buffer once
// more after the writer thread has ended, so no line is left there.
#include "commlib/qollib/log/log_file.h"

#include <new>

#include "commlib/qollib/os/time/clock.h"

int QOL_LogTrace_File::initialize(const QOL_LIB::LogFileOptions& options,
                                  std::chrono::microseconds writer_interval) {
  {
    const std::lock_guard guard(file_mutex_);
    write_waiting();  // these lines belong to the old file
    auto file = std::make_unique<QOL_LIB::RollingFile>();
    if (file->open(options) != 0) return -1;
    if (!old_file_) old_file_ = std::move(file_);
    file_ = std::move(file);
  }
  stop_writer();
  if (writer_interval.count() > 0) start_writer(writer_interval);
  return 0;
}

void QOL_LogTrace_File::close() {
  const std::lock_guard guard(file_mutex_);
  write_waiting();
  for (QOL_LIB::RollingFile* const file : {file_.get(), old_file_.get()})
    if (file) file->close();
}

void QOL_LogTrace_File::stop() {
  stop_writer();
  const std::lock_guard guard(file_mutex_);
  file_.reset();
  old_file_.reset();
}

void QOL_LogTrace_File::write(QOL_Time_Value time, std::string_view line) {
  if (line.empty() || waiting_.put(line)) return;
  const std::lock_guard guard(file_mutex_);
  // The lines from the buffer go to the file of the current time. This line must not go to an
  // earlier one.
  if (write_waiting()) time = QOL_OS::gettimeofday();
  write_to_file(time, line);
}

void QOL_LogTrace_File::write_to_file(QOL_Time_Value time, std::string_view lines) {
  if (file_ && file_->write(time, lines)) {
    old_file_.reset();
  } else if (old_file_) {
    old_file_->write(time, lines);
  }
}

uint64_t QOL_LogTrace_File::keep_file_count() {
  const std::lock_guard guard(file_mutex_);
  return file_ ? file_->keep_count() : 0;
}

uint64_t QOL_LogTrace_File::set_keep_file_count(uint64_t count) {
  const std::lock_guard guard(file_mutex_);
  if (!file_) return 0;
  const uint64_t previous = file_->keep_count();
  file_->set_keep_count(count, QOL_OS::gettimeofday());
  return previous;
}

void QOL_LogTrace_File::start_writer(std::chrono::microseconds interval) {
  {
    const std::lock_guard guard(file_mutex_);
    waiting_.open();
  }
  // If the thread can't start, the buffer is closed again, and write() writes each line itself.
  if (writer_.start_thread([=, this] { run_writer(interval); }) != 0) stop_writer();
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

// Writes the lines in the buffer to the file, and returns whether there were any. The caller must
// hold file_mutex_.
bool QOL_LogTrace_File::write_waiting() {
  const std::string_view lines = waiting_.take();
  try {
    if (!lines.empty()) write_to_file(QOL_OS::gettimeofday(), lines);
  } catch (const std::bad_alloc&) {
    // The lines are lost, as on a full disk. The exception must not end the writer thread, or leave
    // the destructor.
  }
  return !lines.empty();
}
