// RollingFile: the file that a log writes to now, and the removal of its old ones.
//
//   RollingFile file;
//   file.open({.base_path = "C:\\TEMP\\kyt_sdk", .division = kLogBySize, .keep_count = 12});
//   file.write(QOL_OS::gettimeofday(), "one line\n");      // to C:\TEMP\kyt_sdk.log
//
// Several processes, and several of these objects, may write to one log: nothing
// is torn, and each notices when another one began a new file. An object belongs
// to one thread at a time.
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
  uint64_t max_size = 2048000000;  // by size: kept between 4096000 and 4096000000
  uint64_t keep_count = 0;         // how many files stay, the current one included; 0: all
  mode_t folder_mode = 0700;       // of the folders that are made on the way
};

class RollingFile {
 public:
  RollingFile() = default;
  ~RollingFile() { close_file(); }
  RollingFile(const RollingFile&) = delete;
  RollingFile& operator=(const RollingFile&) = delete;

  // Takes effect with the next write. -1, and no change, without a base path or with
  // an unknown division.
  int open(LogFileOptions options);
  void close();

  // Writes whole lines, in one piece, to the file that `time` belongs to. While the
  // file can't be opened or written, lines are lost; it is tried again every few seconds.
  void write(QOL_Time_Value time, std::string_view lines);

  uint64_t keep_count() const { return options_.keep_count; }
  void set_keep_count(uint64_t count, QOL_Time_Value now);

 private:
  void look_after_file(std::chrono::microseconds now);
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
  uint64_t size_ = 0;  // what this object knows of: others may have written more
  bool has_size_limit_ = false;
  bool line_may_be_cut_ = true;  // before the first write, and after one that failed
  std::chrono::microseconds looked_{0};
  std::chrono::microseconds look_again_ = std::chrono::microseconds::min();
};

}  // namespace QOL_LIB
