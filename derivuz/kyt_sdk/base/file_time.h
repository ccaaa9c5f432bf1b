// Whether a file has changed since it was last read.
#pragma once

#include <cstdint>
#include <string_view>

#include "commlib/qollib/os/file.h"

namespace kyt_sdk_impl {

// When the file was written, in nanoseconds: two versions may come in one second. 0, or -1
// when there is none.
inline int32_t get_file_time(std::string_view path, int64_t* time) {
  struct stat status;
  if (QOL_OS::stat(path, &status) != 0) return -1;
  *time = status.st_mtim.tv_sec * int64_t{1000000000} + status.st_mtim.tv_nsec;
  return 0;
}

}  // namespace kyt_sdk_impl
