#include "commlib/qollib/net/tcp_socket.h"

#include "commlib/qollib/os/net/socket_transfer.h"

int QOL_Tcp_Socket::open(int family, int protocol, bool reuse_address) {
  return QOL_Socket_Handle::open(SOCK_STREAM, family, protocol, reuse_address, false);
}

int QOL_Tcp_Socket::open(const QOL_Sockaddr* local, int family, int protocol, bool reuse_address) {
  return QOL_Socket_Handle::open(SOCK_STREAM, local, family, protocol, reuse_address, false);
}

ssize_t QOL_Tcp_Socket::recv(void* buffer, size_t size, QOL_Time_Value* timeout, int flags) {
  return QOL_OS::recv(get_handle(), buffer, size, timeout, flags);
}

ssize_t QOL_Tcp_Socket::recv_n(void* buffer, size_t length, QOL_Time_Value* timeout, int flags) {
  return QOL_OS::recv_n(get_handle(), buffer, length, timeout, flags);
}

ssize_t QOL_Tcp_Socket::send_n(const void* data, size_t length, QOL_Time_Value* timeout,
                               int flags) {
  return QOL_OS::send_n(get_handle(), data, length, timeout, flags);
}
