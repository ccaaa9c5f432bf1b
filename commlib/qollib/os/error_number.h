// The error numbers that the operations of os/ return or leave in errno, and that
// their callers compare. They are the same on every platform, since log lines and
// peers show them.
#pragma once

#include <errno.h>

namespace QOL_OS {

inline constexpr int kWouldBlock = 11;  // a semaphore without a free count
inline constexpr int kBusy = 16;        // a lock that is held
inline constexpr int kInvalid = 22;
inline constexpr int kNotSupported = 129;
inline constexpr int kTimedOut = 10060;

// An error number as the other half of the operations tell it: 0, or -1 with errno.
inline int posix_result(int error) {
  if (error == 0) return 0;
  errno = error;
  return -1;
}

}  // namespace QOL_OS
