// Peers for tests of TCP clients: a server that can reset its connections, an address that refuses
// them, and one that doesn't answer at all.
//
//   LoopbackListener server(9000);
//   connection.connect_to(server.address());
//   LoopbackSocket peer = server.accept();
//   peer.send_n("hello", 5);
//   peer.reset();
//
// Each peer has a loopback address of its own, 127.x.y.z, so tests that run side by side can use
// the same port. Port 0 stands for any free port.
#pragma once

#include "commlib/qollib/net/tcp_socket.h"

// A stream socket that closes itself.
class LoopbackSocket : public QOL_Tcp_Socket {
 public:
  LoopbackSocket() = default;
  LoopbackSocket(LoopbackSocket&& other) { set_handle(other.release()); }
  LoopbackSocket& operator=(LoopbackSocket&& other) {
    close();
    set_handle(other.release());
    return *this;
  }
  ~LoopbackSocket() { close(); }

  // Closes the socket in such a way that the other side gets "connection reset".
  void reset();

 private:
  int release() {
    const int handle = get_handle();
    set_handle(-1);
    return handle;
  }
};

// An address and port that no other program can take. Nobody listens there, so a connect is
// refused.
class LoopbackAddress {
 public:
  explicit LoopbackAddress(uint16_t port = 0);
  const QOL_Sockaddr_In& address() const { return address_; }

 protected:
  LoopbackSocket socket_;  // bound to it

 private:
  QOL_Sockaddr_In address_;
};

class LoopbackListener : public LoopbackAddress {
 public:
  explicit LoopbackListener(uint16_t port = 0, int backlog = 128);

  // Waits for the next connection. If none comes within kTestPatience, the socket has no handle.
  LoopbackSocket accept();

  // Also ends an accept() that waits.
  void stop_listening() { socket_.shutdown(SHUT_RDWR); }
};

// An address where a connect gets neither an answer nor a refusal.
class SilentAddress : public LoopbackListener {
 public:
  explicit SilentAddress(uint16_t port = 0);

 private:
  LoopbackSocket filler_;
};
