// QOL_Tcp_Connector connects a stream socket. If the socket isn't open yet, it opens it.
//
//   QOL_Tcp_Socket socket;
//   QOL_Time_Value timeout(3);
//   if (connector.connect_timeout(&socket, server, &timeout) != 0) ...  // errno says why
//
// If the connect fails, the socket is closed.
#pragma once

#include "commlib/qollib/net/tcp_socket.h"

class QOL_Tcp_Connector {
 public:
  // Returns 0 if the socket is connected. With `non_blocking`, the usual result is -1 with
  // kInProgress in errno: the connect has begun, the socket stays open, and a reactor can report
  // the outcome (see QOL_Event_Handler::CONNECT_MASK). Without `non_blocking`, this is
  // connect_timeout() without a limit.
  int connect(QOL_Tcp_Socket* socket, const QOL_Sockaddr& remote, bool non_blocking,
              bool reuse_address = false, int protocol = 0, const QOL_Sockaddr* local = nullptr);

  // Returns 0 if the socket is connected: it is then in blocking mode. Returns -1 if the connect
  // failed or took longer than the time-out (null: no limit), and -3 if the socket can't be put
  // into blocking mode.
  int connect_timeout(QOL_Tcp_Socket* socket, const QOL_Sockaddr& remote, QOL_Time_Value* timeout,
                      bool reuse_address = false, int protocol = 0,
                      const QOL_Sockaddr* local = nullptr);
};
