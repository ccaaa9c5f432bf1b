// QOL_Tcp_Socket: a stream socket. QOL_Tcp_Connector connects it to a server.
//
// With a time-out, a transfer fails with kTimedOut in errno when it passes, and the time
// spent is taken off the caller's value. See os/net/socket_transfer.h for the results.
#pragma once

#include "commlib/qollib/net/socket_handle.h"
#include "commlib/qollib/os/time/time_value.h"

class QOL_Tcp_Socket : public QOL_Socket_Handle {
 public:
  int open(int family, int protocol, bool reuse_address);
  int open(const QOL_Sockaddr* local, int family, int protocol, bool reuse_address);

  // Whatever arrives first.
  using QOL_Socket_Handle::recv;
  ssize_t recv(void* buffer, size_t size, QOL_Time_Value* timeout, int flags = 0);

  // The whole length. Without a time-out they wait as long as it takes.
  ssize_t recv_n(void* buffer, size_t length, QOL_Time_Value* timeout = nullptr, int flags = 0);
  ssize_t send_n(const void* data, size_t length, QOL_Time_Value* timeout = nullptr, int flags = 0);

  // The same, where the time-out must not be left out.
  ssize_t recv_n_timeout(void* buffer, size_t length, QOL_Time_Value& timeout, int flags = 0) {
    return recv_n(buffer, length, &timeout, flags);
  }
  ssize_t send_n_timeout(const void* data, size_t length, QOL_Time_Value& timeout, int flags = 0) {
    return send_n(data, length, &timeout, flags);
  }
};
