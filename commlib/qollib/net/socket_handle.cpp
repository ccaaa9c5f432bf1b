#include "commlib/qollib/net/socket_handle.h"

#include "commlib/qollib/log.h"
#include "commlib/qollib/os/error_number.h"
#include "commlib/qollib/os/net/socket_error.h"
#include "commlib/qollib/os/net/socket_transfer.h"

using QOL_OS::reported;

int QOL_Socket_Handle::open(int type, int family, int protocol, bool reuse_address,
                            bool reuse_port) {
  handle_ = QOL_OS::socket(family, type, protocol);
  if (handle_ < 0) {
    QOL_LOG_LIMITED(QOL_LIB::kLogError, "[TAG:]QOL_OS::socket return fail last error %d|%s.", errno,
                    QOL_OS::error_text(errno));
    return -1;
  }
  const int on = 1;
  if ((reuse_address && setsockopt(SOL_SOCKET, SO_REUSEADDR, &on, sizeof(on)) < 0) ||
      (reuse_port && setsockopt(SOL_SOCKET, QOL_OS::kReusePort, &on, sizeof(on)) < 0)) {
    close();
    return -1;
  }
  return 0;
}

int QOL_Socket_Handle::open(int type, const QOL_Sockaddr* local, int family, int protocol,
                            bool reuse_address, bool reuse_port) {
  if (local) {
    const int local_family = local->address()->sa_family;
    if (family == 0) family = local_family;
    if (family != local_family) return QOL_OS::posix_result(QOL_OS::kInvalid);
  }
  if (open(type, family, protocol, reuse_address, reuse_port) != 0) return -1;
  if (local && bind(local) != 0) {
    close();
    return -1;
  }
  return 0;
}

void QOL_Socket_Handle::close() {
  if (handle_ < 0) return;
  const int error = errno;  // callers often close after a failure, and read errno afterwards
  QOL_OS::closesocket(handle_);
  handle_ = -1;
  errno = error;
}

int QOL_Socket_Handle::bind(const QOL_Sockaddr* local) {
  if (!local) return QOL_OS::posix_result(QOL_OS::kInvalid);
  return reported(::bind(handle_, local->address(), local->length()));
}

int QOL_Socket_Handle::connect(const QOL_Sockaddr& remote) {
  return reported(::connect(handle_, remote.address(), remote.length()));
}

int QOL_Socket_Handle::getpeername(QOL_Sockaddr* peer) const {
  socklen_t length = peer->length();
  const int result = reported(::getpeername(handle_, peer->address(), &length));
  if (result == 0) peer->set_length(length);
  return result;
}

int QOL_Socket_Handle::getsockname(QOL_Sockaddr* local) const {
  socklen_t length = local->length();
  const int result = reported(::getsockname(handle_, local->address(), &length));
  if (result == 0) local->set_length(length);
  return result;
}

int QOL_Socket_Handle::getsockopt(int level, int option, void* value, socklen_t* length) const {
  return reported(::getsockopt(handle_, level, option, value, length));
}

int QOL_Socket_Handle::setsockopt(int level, int option, const void* value, socklen_t length) {
  return QOL_OS::setsockopt(handle_, level, option, value, length);
}

int QOL_Socket_Handle::enable_mode(int mode) { return QOL_OS::sock_enable(handle_, mode); }

int QOL_Socket_Handle::disable_mode(int mode) { return QOL_OS::sock_disable(handle_, mode); }

int QOL_Socket_Handle::shutdown(int how) { return reported(::shutdown(handle_, how)); }

ssize_t QOL_Socket_Handle::recv(void* buffer, size_t size, int flags) {
  return QOL_OS::recv(handle_, buffer, size, flags);
}

ssize_t QOL_Socket_Handle::send(const void* data, size_t length, int flags) {
  return QOL_OS::send(handle_, data, length, flags);
}
