/*
 * Translates between the system's socket errors and the library's numbers. One table serves both
 * directions, and a number that isn't in it passes through unchanged.
 */
#include "commlib/qollib/os/net/socket_error.h"

#include <cstring>

#include "commlib/qollib/os/error_number.h"

namespace QOL_OS {
namespace {

// Both lookups take the first match, so a number or system error should occur only once.
constexpr struct {
  int number;
  int system_error;
} kSocketErrors[] = {
    {kSocketWouldBlock, EAGAIN},
    {kInProgress, EINPROGRESS},
    {kMessageTooLong, EMSGSIZE},
    {kBadProtocolOption, ENOPROTOOPT},
    {kOperationNotSupported, EOPNOTSUPP},
    {kFamilyNotSupported, EAFNOSUPPORT},
    {kAddressInUse, EADDRINUSE},
    {kConnectionReset, ECONNRESET},
    {kNotConnected, ENOTCONN},
    {kTimedOut, ETIMEDOUT},
    {kConnectionRefused, ECONNREFUSED},
};

}  // namespace

int to_error_number(int system_error) {
  for (const auto& error : kSocketErrors) {
    if (error.system_error == system_error) return error.number;
  }
  return system_error;
}

const char* error_text(int error_number) {
  for (const auto& error : kSocketErrors) {
    // strerror() knows only the system's numbers. For 10045 it is therefore asked about
    // EOPNOTSUPP, since 10045 itself would give an unknown error.
    if (error.number == error_number) return strerror(error.system_error);
  }
  return strerror(error_number);
}

}  // namespace QOL_OS
