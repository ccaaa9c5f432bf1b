// QOL_Tcp_Socket: a stream socket. QOL_Tcp_Connector connects it to a server.
//
// A transfer that takes longer than its time-out fails with kTimedOut in errno. The time that it
// took is subtracted from the caller's time-out. Results are explained in os/net/socket_transfer.h.
#pragma once

#include "commlib/qollib/net/socket_handle.h"
#include "commlib/qollib/os/time/time_value.h"

class QOL_Tcp_Socket : public QOL_Socket_Handle {
 public:
  int open(int family, int protocol, bool reuse_address);
  int open(const QOL_Sockaddr* local, int family, int protocol, bool reuse_address);

  // Receives what is there, or waits for the first bytes.
  using QOL_Socket_Handle::recv;
  ssize_t recv(void* buffer, size_t size, QOL_Time_Value* timeout, int flags = 0);

  // Transfer exactly `length` bytes. Without a time-out, they wait as long as that takes.
  ssize_t recv_n(void* buffer, size_t length, QOL_Time_Value* timeout = nullptr, int flags = 0);
  ssize_t send_n(const void* data, size_t length, QOL_Time_Value* timeout = nullptr, int flags = 0);

  // Like recv_n() and send_n(), but always with a time-out.
  ssize_t recv_n_timeout(void* buffer, size_t length, QOL_Time_Value& timeout, int flags = 0) {
    return recv_n(buffer, length, &timeout, flags);
  }
  ssize_t send_n_timeout(const void* data, size_t length, QOL_Time_Value& timeout, int flags = 0) {
    return send_n(data, length, &timeout, flags);
  }
};
