// Several processes may write to one log. They don't wait for each other, except in has_cut_line():
//
//   - Each write appends its lines in one piece, to the file that the process has open.
//   - A process that finds its file full locks the file and renames it. If another process finds
//     the same file full, it doesn't get the lock, or it sees that the path leads to a new file,
//     and opens that.
//   - A process that hasn't noticed the new file yet writes on into the old one, for kCheckInterval
//     at most.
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

// Nothing in this file may log, and no function that it calls: the log would wait for itself.

using std::chrono::microseconds;

// How often to check whether another process, or a person, has moved the file away.
constexpr microseconds kCheckInterval = std::chrono::milliseconds(100);
constexpr microseconds kRetryInterval = std::chrono::seconds(3);   // after a failure
constexpr microseconds kShortestPeriod = std::chrono::minutes(5);  // see log_division.cpp

int64_t to_seconds(microseconds time) {
  return std::chrono::duration_cast<std::chrono::seconds>(time).count();
}

// Returns false if not all of `text` could be written. `text` is then the rest.
bool write_all(int file, std::string_view& text) {
  while (!text.empty()) {
    const ssize_t written = QOL_OS::write(file, text.data(), text.size());
    if (written < 0 && errno != EINTR) return false;
    text.remove_prefix(std::max<ssize_t>(written, 0));
  }
  return true;
}

// Returns whether the file ends within a line. Also returns true if the file can't be read: the
// line end that is then added does less harm than two lines in one.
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
  options.base_path = QOL_OS::native_path(options.base_path);  // first, since it may throw
  close();
  options_ = std::move(options);
  options_.max_size = std::clamp<uint64_t>(options_.max_size, 4096000, 4096000000);
  division_ = division;
  return 0;
}

void RollingFile::close() {
  close_file();
  line_may_be_cut_ = true;
  next_check_ = microseconds::min();
}

bool RollingFile::write(QOL_Time_Value time, std::string_view lines) {
  if (!division_) return false;
  const microseconds now = time.duration();
  if (now >= next_check_ || now < last_check_) check_file(now);
  if (is_full()) begin_next_file(now);
  if (file_ < 0) return false;
  // With `ulimit -f`, a write to a file that is too long would end the process. QuietWrites
  // prevents that, but is only used with such a limit: it costs more than the write.
  std::optional<QOL_OS::QuietWrites> quiet;
  if (has_size_limit_) quiet.emplace();
  std::string_view rest = lines;
  if (end_cut_line() && write_all(file_, rest)) {
    size_ += lines.size();
    return true;
  }
  close_file();
  line_may_be_cut_ = true;
  next_check_ = now + kRetryInterval;
  return false;
}

// A full disk or a killed process may have left half a line at the end of the file. Ends that line,
// so that the next one isn't joined to it. Returns false if this fails.
bool RollingFile::end_cut_line() {
  if (!line_may_be_cut_) return true;
  std::string_view line_end = has_cut_line() ? "\n" : "";
  if (!write_all(file_, line_end)) return false;
  line_may_be_cut_ = false;
  return true;
}

// Returns whether the file ends with half a line. Call it only for a file that was just opened,
// when size_ is right. If the file grows during the check, another process is still writing that
// line.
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

void RollingFile::check_file(microseconds now) {
  last_check_ = now;
  has_size_limit_ = QOL_OS::has_file_size_limit();
  // Every period begins at a full five minutes. Without a check just then, lines would still go to
  // the old file for up to kCheckInterval.
  next_check_ = std::min(now + kCheckInterval, now - now % kShortestPeriod + kShortestPeriod);
  std::string path = options_.base_path + division_->file_suffix(to_seconds(now));
  if (file_ >= 0 && path == path_ && is_current()) return;
  path_ = std::move(path);
  open_file(now);
}

void RollingFile::open_file(microseconds now) {
  close_file();
  const auto open = [this] { return QOL_OS::open(path_, O_WRONLY | O_APPEND | O_CREAT, 0644); };
  file_ = open();
  // The folder is only made if it is missing: mkdir() also waits for the disks of all folders above
  // it, and one of them may hang.
  if (file_ < 0 && errno == ENOENT) {
    QOL_OS::mkdir_path(QOL_OS::dirname(path_), options_.folder_mode);
    file_ = open();
  }
  if (file_ < 0) {
    next_check_ = now + kRetryInterval;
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

// Returns whether the path still leads to the open file. Also sets size_ to the file's size.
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
  // Goes on if the disk has no locks: otherwise the file would never stop growing.
  if (!QOL_OS::try_lock(file_) && errno == EWOULDBLOCK) return;
  // is_current() comes first: is_full() needs the size that it sets.
  const bool is_stuck = is_current() && is_full() && !put_full_file_away();
  QOL_OS::unlock(file_);
  open_file(now);
  // Takes the file for empty until the next check, which sets the right size. Otherwise each line
  // would try to put the full file away.
  if (is_stuck) size_ = 0;
}

bool RollingFile::put_full_file_away() {
  // A log of one file is emptied. The file isn't removed, since other processes write on into it.
  if (options_.keep_count == 1) return QOL_OS::ftruncate(file_, 0) == 0;

  const auto numbered = [this](uint64_t number) {
    return number == 0 ? path_ : path_ + "." + std::to_string(number);
  };
  // Each file gets the next number, up to the first number that is free. If none is free, the
  // oldest file is replaced.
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

  // Without this limit, a huge keep_count would lead to a time that no calendar has. From 2038 on,
  // `now` is negative: a QOL_Time_Value has 32 bits for the seconds.
  const uint64_t periods_since_1970 = std::abs(now) / division_->period;
  const auto kept_periods =
      static_cast<int64_t>(std::min<uint64_t>(options_.keep_count - 1, periods_since_1970));
  const int64_t oldest_kept = division_->periods_before(now, kept_periods);
  if (!division_->is_file_suffix(suffix) || suffix >= division_->file_suffix(oldest_kept)) {
    return false;
  }
  // At the end of summer time the clock goes back, so the current file may have an earlier time in
  // its name than older files.
  if (suffix == division_->file_suffix(now)) return false;
  // A file that was still written after that time isn't old, whatever its name says:
  // kyt_sdk_2012.log may be the log of process 2012, not of the year.
  struct stat status;
  return QOL_OS::stat(folder + name, &status) == 0 && status.st_mtime < oldest_kept;
}

}  // namespace QOL_LIB
