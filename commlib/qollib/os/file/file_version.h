// FileVersion tells whether a file has changed since it was last read.
//
//   QOL_OS::FileVersion version;
//   if (version.read(path) == 0 && version != loaded_version) ...
#pragma once

#include <cstdint>
#include <string_view>

#include "commlib/qollib/os/file/file.h"

namespace QOL_OS {

// The time alone is not enough: two versions may be written within one tick of the clock. Other
// rights only count if they change whether this process may use the file.
struct FileVersion {
  int64_t seconds = 0;
  int64_t nanoseconds = 0;
  int64_t size = 0;
  uint64_t inode = 0;
  bool is_usable = false;  // the process may read the file, or make files in the folder

  // Returns the version of a file, or a default one if there is no file.
  static FileVersion of(std::string_view path) {
    FileVersion version;
    version.read(path);
    return version;
  }

  // Returns 0, or -1 if there is no file.
  int32_t read(std::string_view path) {
    struct ::stat status;
    if (stat(path, &status) != 0) return -1;
    const int use = S_ISDIR(status.st_mode) ? W_OK | X_OK : R_OK;
    *this = {status.st_mtim.tv_sec, status.st_mtim.tv_nsec, status.st_size, status.st_ino,
             access(path, use) == 0};
    return 0;
  }

  bool operator==(const FileVersion&) const = default;
};

}  // namespace QOL_OS
