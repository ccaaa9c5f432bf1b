// QOL_Tcp_Connector connects a stream socket, which it opens when it has none.
//
//   QOL_Tcp_Socket socket;
//   QOL_Time_Value timeout(3);
//   if (connector.connect_timeout(&socket, server, &timeout) != 0) ...  // errno says why
//
// After a failure the socket is closed.
#pragma once

#include "commlib/qollib/net/tcp_socket.h"

class QOL_Tcp_Connector {
 public:
  // 0 when connected. With `non_blocking`, -1 with kInProgress in errno leaves the
  // socket open: the connect has begun, and a reactor reports its outcome once (see
  // QOL_Event_Handler::CONNECT_MASK).
  int connect(QOL_Tcp_Socket* socket, const QOL_Sockaddr& remote, bool non_blocking,
              bool reuse_address = false, int protocol = 0, const QOL_Sockaddr* local = nullptr);

  // 0 when connected, and the socket then blocks. -1 when it is refused or the time-out
  // (null: none) has passed, -3 when the socket cannot be made blocking again.
  int connect_timeout(QOL_Tcp_Socket* socket, const QOL_Sockaddr& remote, QOL_Time_Value* timeout,
                      bool reuse_address = false, int protocol = 0,
                      const QOL_Sockaddr* local = nullptr);
};
