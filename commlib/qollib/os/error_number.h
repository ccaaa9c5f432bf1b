// The error numbers that the operations of os/ return or leave in errno, and that their callers
// compare. From 129 on, they are those of Windows. Log lines and peers know these numbers, so they
// stay, though Linux has others: its ETIMEDOUT is 110, and not 10060.
#pragma once

#include <errno.h>

namespace QOL_OS {

// A semaphore has no count left, or somebody holds a file's lock or a mutex that is not recursive.
inline constexpr int kWouldBlock = 11;
inline constexpr int kBusy = 16;  // somebody holds another kind of lock
inline constexpr int kInvalid = 22;
inline constexpr int kNoSpace = 28;  // a text longer than its buffer
inline constexpr int kNotSupported = 129;
inline constexpr int kTimedOut = 10060;

// Most of these come from operations on sockets.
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

// Some operations return an error number, others return -1 and leave the number in errno. This
// turns a result of the first kind into one of the second.
inline int posix_result(int error) {
  if (error == 0) return 0;
  errno = error;
  return -1;
}

}  // namespace QOL_OS
