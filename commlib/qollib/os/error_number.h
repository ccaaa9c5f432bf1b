// The error numbers that the operations of os/ return or leave in errno, and that
// their callers compare. They are the same on every platform, since log lines and
// peers show them.
#pragma once

#include <errno.h>

namespace QOL_OS {

inline constexpr int kWouldBlock = 11;  // a semaphore without a free count
inline constexpr int kBusy = 16;        // a lock that is held
inline constexpr int kInvalid = 22;
inline constexpr int kNoSpace = 28;  // a text longer than its buffer
inline constexpr int kNotSupported = 129;
inline constexpr int kTimedOut = 10060;

// Sockets alone.
inline constexpr int kSocketWouldBlock = 10035;
inline constexpr int kInProgress = 10036;  // a non-blocking connect that has begun
inline constexpr int kMessageTooLong = 10040;
inline constexpr int kBadProtocolOption = 10042;
inline constexpr int kOperationNotSupported = 10045;
inline constexpr int kFamilyNotSupported = 10047;
inline constexpr int kAddressInUse = 10048;
inline constexpr int kConnectionReset = 10054;
inline constexpr int kNotConnected = 10057;
inline constexpr int kConnectionRefused = 10061;

// An error number as the other half of the operations tell it: 0, or -1 with errno.
inline int posix_result(int error) {
  if (error == 0) return 0;
  errno = error;
  return -1;
}

}  // namespace QOL_OS
