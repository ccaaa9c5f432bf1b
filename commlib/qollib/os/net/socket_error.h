// Socket errors, in the numbers of error_number.h.
#pragma once

#include <cerrno>

namespace QOL_OS {

// The number that callers compare, for an errno of the system. One without a number
// of its own, such as EINTR, stays as it is.
int to_error_number(int system_error);

// What a number means, for log lines.
const char* error_text(int error_number);

// Passes on the result of a system call. After a failure errno holds the error's number.
template <typename Result>
Result reported(Result result) {
  if (result < 0) errno = to_error_number(errno);
  return result;
}

}  // namespace QOL_OS
