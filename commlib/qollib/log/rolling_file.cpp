// Processes meet in a log's files, and nobody waits for another:
//
//   - Each write appends its lines in one piece, to whichever file the writer has open.
//   - Who finds that file full locks it and puts it away. Who comes second doesn't get the lock, or
//     finds that the path leads to another file by now, and has only to open that.
//   - Until then its lines go on into the file that was put away, at most for kLookInterval.
#include "commlib/qollib/log/rolling_file.h"

#include <errno.h>

#include <algorithm>
#include <cstdlib>
#include <optional>

#include "commlib/qollib/os/file/directory.h"
#include "commlib/qollib/os/file/drive_root.h"
#include "commlib/qollib/os/file/file.h"
#include "commlib/qollib/os/file/quiet_writes.h"

namespace QOL_LIB {
namespace {

// Nothing that is called here may log: the log would wait for itself.

using std::chrono::microseconds;

// How soon it shows that another process, or a person, moved the file away.
constexpr microseconds kLookInterval = std::chrono::milliseconds(100);
constexpr microseconds kRetryInterval = std::chrono::seconds(3);
constexpr microseconds kShortestPeriod = std::chrono::minutes(5);

int64_t to_seconds(microseconds time) {
  return std::chrono::duration_cast<std::chrono::seconds>(time).count();
}

// Leaves in `text` what could not be written.
bool write_all(int file, std::string_view& text) {
  while (!text.empty()) {
    const ssize_t written = QOL_OS::write(file, text.data(), text.size());
    if (written < 0 && errno != EINTR) return false;
    text.remove_prefix(std::max<ssize_t>(written, 0));
  }
  return true;
}

// Also when nobody may look: an empty line does less harm than two in one.
bool ends_within_line(const std::string& path) {
  const int file = QOL_OS::open(path, O_RDONLY);
  if (file < 0) return true;
  char last = '\0';
  const bool is_read = QOL_OS::lseek(file, -1, SEEK_END) >= 0 && QOL_OS::read(file, &last, 1) == 1;
  QOL_OS::close(file);
  return !is_read || last != '\n';
}

}  // namespace

int RollingFile::open(LogFileOptions options) {
  const LogDivision* division = find_log_division(options.division);
  if (options.base_path.empty() || !division) return -1;
  options.base_path = QOL_OS::native_path(options.base_path);  // may throw: the old file stays
  close();
  options_ = std::move(options);
  options_.max_size = std::clamp<uint64_t>(options_.max_size, 4096000, 4096000000);
  division_ = division;
  return 0;
}

void RollingFile::close() {
  close_file();
  division_ = nullptr;
  line_may_be_cut_ = true;
  look_again_ = microseconds::min();
}

void RollingFile::write(QOL_Time_Value time, std::string_view lines) {
  if (!division_) return;
  const microseconds now = time.duration();
  if (now >= look_again_ || now < looked_) look_after_file(now);
  if (is_full()) begin_next_file(now);
  if (file_ < 0) return;
  std::optional<QOL_OS::QuietWrites> quiet;
  if (has_size_limit_) quiet.emplace();  // not always: it costs more than the write
  std::string_view rest = lines;
  if (end_cut_line() && write_all(file_, rest)) {
    size_ += lines.size();
  } else {
    close_file();
    line_may_be_cut_ = true;
    look_again_ = now + kRetryInterval;
  }
}

// A full disk takes half a line, and a killed process may leave one. It must not swallow the next.
bool RollingFile::end_cut_line() {
  if (!line_may_be_cut_) return true;
  std::string_view line_end = has_cut_line() ? "\n" : "";
  if (!write_all(file_, line_end)) return false;
  line_may_be_cut_ = false;
  return true;
}

// Of a file that was just opened. If that grows meanwhile, somebody is still writing the line.
bool RollingFile::has_cut_line() {
  const uint64_t size = size_;
  if (size == 0 || !ends_within_line(path_)) return false;
  QOL_OS::wait_for_write(file_);
  return is_current() && size_ == size;
}

void RollingFile::set_keep_count(uint64_t count, QOL_Time_Value now) {
  options_.keep_count = count;
  if (division_) remove_old_files(now.seconds());
}

void RollingFile::look_after_file(microseconds now) {
  looked_ = now;
  has_size_limit_ = QOL_OS::has_file_size_limit();
  look_again_ = std::min(now + kLookInterval, now - now % kShortestPeriod + kShortestPeriod);
  std::string path = options_.base_path + division_->file_suffix(to_seconds(now));
  if (file_ >= 0 && path == path_ && is_current()) return;
  path_ = std::move(path);
  open_file(now);
}

void RollingFile::open_file(microseconds now) {
  close_file();
  const auto open = [this] { return QOL_OS::open(path_, O_WRONLY | O_APPEND | O_CREAT, 0644); };
  file_ = open();
  // Not each time: mkdir() waits for the disks of all folders above the log's, too.
  if (file_ < 0 && errno == ENOENT) {
    QOL_OS::mkdir_path(QOL_OS::dirname(path_), options_.folder_mode);
    file_ = open();
  }
  if (file_ < 0) {
    look_again_ = now + kRetryInterval;
    return;
  }
  QOL_OS::filesize(file_, &size_);
  remove_old_files(to_seconds(now));
}

void RollingFile::close_file() {
  if (file_ >= 0) QOL_OS::close(file_);
  file_ = -1;
  size_ = 0;
}

// Whether the path still leads to the open file. Learns the file's size on the way.
bool RollingFile::is_current() {
  struct stat named, opened;
  if (QOL_OS::stat(path_, &named) != 0 || QOL_OS::fstat(file_, &opened) != 0) return false;
  size_ = static_cast<uint64_t>(opened.st_size);
  return named.st_dev == opened.st_dev && named.st_ino == opened.st_ino;
}

bool RollingFile::is_full() const {
  return division_->type == kLogBySize && options_.keep_count > 0 && size_ > options_.max_size;
}

void RollingFile::begin_next_file(microseconds now) {
  // A disk without locks is no reason to let the file grow.
  if (!QOL_OS::try_lock(file_) && errno == EWOULDBLOCK) return;
  const bool stuck = is_current() && is_full() && !put_full_file_away();
  QOL_OS::unlock(file_);
  open_file(now);
  if (stuck) size_ = 0;  // tried again when the size is looked at the next time
}

bool RollingFile::put_full_file_away() {
  // Emptied and not removed: other processes write on into the same file.
  if (options_.keep_count == 1) return QOL_OS::ftruncate(file_, 0) == 0;

  const auto numbered = [this](uint64_t number) {
    return number == 0 ? path_ : path_ + "." + std::to_string(number);
  };
  // Up to the first free number, or over the oldest file.
  uint64_t number = 1;
  while (number < options_.keep_count - 1 && QOL_OS::access(numbered(number), F_OK) == 0) ++number;
  for (; number > 0; --number) {
    if (QOL_OS::rename(numbered(number - 1), numbered(number)) != 0) return false;
  }
  return true;
}

void RollingFile::remove_old_files(int64_t now) {
  if (options_.keep_count == 0) return;
  const std::string folder(QOL_OS::dirname(options_.base_path));
  for (const std::string& name : QOL_OS::names_in(folder)) {
    if (is_old(folder, name, now)) QOL_OS::remove(folder + name);
  }
}

bool RollingFile::is_old(const std::string& folder, const std::string& name, int64_t now) const {
  const std::string_view base = QOL_OS::basename(options_.base_path);
  if (!name.starts_with(base)) return false;
  const std::string suffix = name.substr(base.size());
  if (!division_->by_time()) {
    return division_->type == kLogBySize &&
           full_file_number(suffix).value_or(0) >= options_.keep_count;
  }

  const int64_t since_1970 = std::abs(now);  // the clock is below 0 after 2038
  const auto others = static_cast<int64_t>(
      std::min<uint64_t>(options_.keep_count - 1, since_1970 / division_->period));
  const int64_t oldest_kept = division_->periods_before(now, others);
  if (!division_->is_file_suffix(suffix) || suffix >= division_->file_suffix(oldest_kept)) {
    return false;
  }
  // When the clocks go back, the file in use may be named like one of an hour ago.
  if (suffix == division_->file_suffix(now)) return false;
  // One that was written since then is somebody else's: kyt_sdk_2012.log may belong to
  // process 2012.
  struct stat status;
  return QOL_OS::stat(folder + name, &status) == 0 && status.st_mtime < oldest_kept;
}

}  // namespace QOL_LIB
