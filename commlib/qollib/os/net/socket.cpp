/*
 * Wraps the system's socket calls so that a failure leaves a number of error_number.h in errno.
 * Most results go through reported(), which translates errno right after the call, before anything
 * else can change it.
 */
#include "commlib/qollib/os/net/socket.h"

#include <unistd.h>

#include "commlib/qollib/os/descriptor.h"
#include "commlib/qollib/os/error_number.h"
#include "commlib/qollib/os/net/socket_error.h"

namespace QOL_OS {
namespace {

int switch_mode(int handle, int mode, bool on) {
  if (mode != kNonBlocking) return posix_result(kInvalid);
  // F_SETFL replaces all the flags that can be changed, so the present ones are read first and
  // only one bit is switched.
  const int flags = fcntl(handle, F_GETFL);
  if (flags < 0) return reported(flags);
  return reported(fcntl(handle, F_SETFL, on ? flags | mode : flags & ~mode));
}

}  // namespace

int socket_init(int, int) { return 0; }

int socket_fini() { return 0; }

int socket(int family, int type, int protocol) {
  // Setting SOCK_CLOEXEC in the same call leaves no moment in which another thread could start a
  // program that inherits the socket.
  return reported(away_from_standard_ones(::socket(family, type | SOCK_CLOEXEC, protocol)));
}

int closesocket(int* handle) {
  const int result = closesocket(*handle);
  // After a failure the variable keeps its handle.
  if (result == 0) *handle = -1;
  return result;
}

int closesocket(int handle) { return reported(::close(handle)); }

int setsockopt(int handle, int level, int option, const void* value, socklen_t length) {
  if (level == SOL_SOCKET && option == kReusePort) option = SO_REUSEADDR;
  const int result = reported(::setsockopt(handle, level, option, value, length));
  // An option that the protocol doesn't know counts as one that isn't supported.
  if (result < 0 && errno == kBadProtocolOption) errno = kOperationNotSupported;
  return result;
}

int sock_enable(int handle, int mode) { return switch_mode(handle, mode, true); }

int sock_disable(int handle, int mode) { return switch_mode(handle, mode, false); }

}  // namespace QOL_OS
