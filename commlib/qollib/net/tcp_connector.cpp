#include "commlib/qollib/net/tcp_connector.h"

#include <cerrno>

#include "commlib/qollib/os/error_number.h"
#include "commlib/qollib/os/net/socket_error.h"
#include "commlib/qollib/os/net/socket_wait.h"

namespace {

// Waits for the outcome of a connect that has begun. The socket also becomes writable if the
// connect was refused, so SO_ERROR has to tell whether it succeeded.
int wait_connected(QOL_Tcp_Socket* socket, QOL_Time_Value* timeout) {
  if (QOL_OS::wait_socket_ready(socket->get_handle(), timeout, QOL_OS::kWritable) <= 0) return -1;
  int error = 0;
  socklen_t length = sizeof(error);
  if (socket->getsockopt(SOL_SOCKET, SO_ERROR, &error, &length) != 0) return -1;
  errno = QOL_OS::to_error_number(error);
  return error == 0 ? 0 : -1;
}

}  // namespace

int QOL_Tcp_Connector::connect(QOL_Tcp_Socket* socket, const QOL_Sockaddr& remote,
                               bool non_blocking, bool reuse_address, int protocol,
                               const QOL_Sockaddr* local) {
  // connect() of the system would stop waiting at the first signal, before the connect is done.
  if (!non_blocking) {
    return connect_timeout(socket, remote, nullptr, reuse_address, protocol, local);
  }
  errno = 0;
  if (socket->get_handle() < 0 &&
      socket->open(local, remote.address()->sa_family, protocol, reuse_address) != 0) {
    return -1;
  }
  if (socket->enable_mode(QOL_OS::kNonBlocking) == 0 && socket->connect(remote) == 0) return 0;
  if (errno != QOL_OS::kInProgress) socket->close();
  return -1;
}

int QOL_Tcp_Connector::connect_timeout(QOL_Tcp_Socket* socket, const QOL_Sockaddr& remote,
                                       QOL_Time_Value* timeout, bool reuse_address, int protocol,
                                       const QOL_Sockaddr* local) {
  if (connect(socket, remote, true, reuse_address, protocol, local) != 0 &&
      (errno != QOL_OS::kInProgress || wait_connected(socket, timeout) != 0)) {
    socket->close();
    return -1;
  }
  if (socket->disable_mode(QOL_OS::kNonBlocking) == 0) return 0;
  socket->close();
  return -3;
}
