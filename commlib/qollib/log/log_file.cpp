#include "commlib/qollib/log/log_file.h"

#include <new>

#include "commlib/qollib/os/time/clock.h"

namespace {

constexpr size_t kWakeWriter = 64 << 10;  // waiting bytes

}  // namespace

int QOL_LogTrace_File::initialize(const QOL_LIB::LogFileOptions& options,
                                  std::chrono::microseconds writer_interval) {
  if (has_writer_) write_waiting();  // to the file that it was meant for
  {
    const std::lock_guard guard(file_mutex_);
    if (file_.open(options) != 0) return -1;
  }
  stop_writer();
  return writer_interval.count() > 0 ? start_writer(writer_interval) : 0;
}

void QOL_LogTrace_File::stop() {
  stop_writer();
  const std::lock_guard guard(file_mutex_);
  file_.close();
}

void QOL_LogTrace_File::write(QOL_Time_Value time, std::string_view line) {
  if (line.empty()) return;
  while (has_writer_ && line.size() <= waiting_.kCapacity) {
    if (const size_t waiting = waiting_.put(line)) {
      if (waiting >= kWakeWriter && waiting - line.size() < kWakeWriter) wake_writer();
      return;
    }
    write_waiting();
  }
  const std::lock_guard guard(file_mutex_);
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

int QOL_LogTrace_File::start_writer(std::chrono::microseconds interval) {
  waiting_.make_blocks();
  has_writer_ = true;
  write_waiting();  // opens the buffer
  if (writer_.start_thread([=, this] { run_writer(interval); }) == 0) return 0;
  stop_writer();  // every line is written at once, then
  return -1;
}

void QOL_LogTrace_File::stop_writer() {
  if (!has_writer_.exchange(false)) return;
  wake_writer();
  writer_.join_thread();
  write_waiting();  // closes the buffer
}

void QOL_LogTrace_File::run_writer(std::chrono::microseconds interval) {
  while (has_writer_) {
    {
      std::unique_lock guard(wake_mutex_);
      writer_wakes_.wait_for(guard, interval,
                             [this] { return !has_writer_ || waiting_.waiting() >= kWakeWriter; });
    }
    write_waiting();
  }
}

void QOL_LogTrace_File::wake_writer() {
  const std::lock_guard guard(wake_mutex_);  // or the writer, about to sleep, misses it
  writer_wakes_.notify_one();
}

void QOL_LogTrace_File::write_waiting() {
  const std::lock_guard guard(file_mutex_);
  const std::string_view lines = waiting_.take(/*open_next=*/has_writer_);
  try {
    if (!lines.empty()) file_.write(QOL_OS::gettimeofday(), lines);
  } catch (const std::bad_alloc&) {
    // The lines are lost, as on a full disk. The writer thread and the destructor must go on.
  }
}
