// RollingFile writes the lines of a log to its current file, begins new files and removes old ones.
//
//   RollingFile file;
//   file.open({.base_path = "C:\\TEMP\\kyt_sdk", .division = kLogBySize, .keep_count = 12});
//   file.write(QOL_OS::gettimeofday(), "one line\n");      // to C:\TEMP\kyt_sdk.log
//
// Several processes, and several objects of one process, may write to the same log: their lines
// stay whole, and each object notices when another one has begun a new file. Only one thread at a
// time may use an object.
#pragma once

#include <sys/types.h>

#include <chrono>
#include <cstdint>
#include <string>
#include <string_view>

#include "commlib/qollib/log/log_division.h"
#include "commlib/qollib/os/time/time_value.h"

namespace QOL_LIB {

struct LogFileOptions {
  std::string base_path;  // the path without stamp and ".log"
  int division = kLogUndivided;

  // With kLogBySize, the size of a full file. At least 4096000 and at most 4096000000 are used.
  uint64_t max_size = 2048000000;

  // With kLogBySize, how many files are kept, the current one included. If the log is divided by
  // time, for how many periods they are kept, the present one included. With 0, no file is removed,
  // and a log by size stays a single file that keeps growing.
  uint64_t keep_count = 0;

  mode_t folder_mode = 0700;  // for the folders of the base path that have to be made
};

class RollingFile {
 public:
  RollingFile() = default;
  ~RollingFile() { close_file(); }
  RollingFile(const RollingFile&) = delete;
  RollingFile& operator=(const RollingFile&) = delete;

  // The next write opens the file. Returns 0. Returns -1, and changes nothing, if the base path is
  // empty or the division is unknown.
  int open(LogFileOptions options);
  void close();  // until the next write

  // Writes one or more whole lines, in one piece, to the file for `time`. Returns false if the file
  // can't be opened or written. That is tried again every few seconds, and until it works, all
  // lines are refused.
  bool write(QOL_Time_Value time, std::string_view lines);

  uint64_t keep_count() const { return options_.keep_count; }
  void set_keep_count(uint64_t count, QOL_Time_Value now);

 private:
  void check_file(std::chrono::microseconds now);
  void open_file(std::chrono::microseconds now);
  void close_file();
  bool end_cut_line();
  bool has_cut_line();
  bool is_current();
  bool is_full() const;
  void begin_next_file(std::chrono::microseconds now);
  bool put_full_file_away();
  void remove_old_files(int64_t now);
  bool is_old(const std::string& folder, const std::string& name, int64_t now) const;

  LogFileOptions options_;
  const LogDivision* division_ = nullptr;  // null until open()
  std::string path_;
  int file_ = -1;
  uint64_t size_ = 0;            // without what other objects have written since the last check
  bool has_size_limit_ = false;  // whether `ulimit -f` is in force
  bool line_may_be_cut_ = true;  // the file may end within a line: at first, and after a failure

  // When the path was checked for the last time, and when it is checked again.
  std::chrono::microseconds last_check_{0};
  std::chrono::microseconds next_check_ = std::chrono::microseconds::min();
};

}  // namespace QOL_LIB
