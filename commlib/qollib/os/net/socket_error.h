// Socket errors, in the numbers of error_number.h.
#pragma once

#include <cerrno>

namespace QOL_OS {

// Returns the number of error_number.h for an error of the system. An error that has none there,
// such as EINTR, keeps the system's number.
int to_error_number(int system_error);

// Returns what a number means, for log lines.
const char* error_text(int error_number);

// Returns the result of a system call as it is. After a failure, turns errno into our number.
template <typename Result>
Result reported(Result result) {
  if (result < 0) errno = to_error_number(errno);
  return result;
}

}  // namespace QOL_OS
