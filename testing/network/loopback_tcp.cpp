#include "testing/network/loopback_tcp.h"

#include <unistd.h>

#include <atomic>
#include <cerrno>
#include <stdexcept>
#include <string>

#include "commlib/qollib/net/tcp_connector.h"
#include "commlib/qollib/os/net/socket_error.h"
#include "commlib/qollib/os/net/socket_wait.h"
#include "testing/eventually.h"

namespace {

// Addresses from 127.1.0.0 on. 127.0.0.1 and its neighbours may be used by other programs.
constexpr uint32_t kFirstAddress = 127u << 24 | 1u << 16;
constexpr uint32_t kAddresses = 0xfe0000;

// Tests that run at the same time have neighbouring process ids. Each process has a range of its
// own, so that a server that stops and comes back finds its address free.
constexpr uint32_t kForEachProcess = 1024;

uint32_t next_address() {
  static std::atomic<uint32_t> taken{static_cast<uint32_t>(getpid()) * kForEachProcess};
  return kFirstAddress + taken++ % kAddresses;
}

void check(bool done, const char* what) {
  if (!done) throw std::runtime_error(what);
}

}  // namespace

void LoopbackSocket::reset() {
  const linger at_once{1, 0};
  setsockopt(SOL_SOCKET, SO_LINGER, &at_once, sizeof(at_once));
  close();
}

LoopbackAddress::LoopbackAddress(uint16_t port) {
  constexpr int kTries = 100;  // another process may have the address
  for (int i = 0; i < kTries; ++i) {
    address_.set(next_address(), port);
    if (socket_.open(&address_, AF_INET, 0, false) == 0 && socket_.getsockname(&address_) == 0)
      return;
  }
  throw std::runtime_error("cannot open port " + std::to_string(port) + ": " +
                           QOL_OS::error_text(errno));
}

LoopbackListener::LoopbackListener(uint16_t port, int backlog) : LoopbackAddress(port) {
  check(::listen(socket_.get_handle(), backlog) == 0, "cannot listen");
}

LoopbackSocket LoopbackListener::accept() {
  LoopbackSocket peer;
  QOL_Time_Value timeout(kTestPatience);
  if (QOL_OS::wait_socket_ready(socket_.get_handle(), &timeout, QOL_OS::kReadable) > 0) {
    peer.set_handle(::accept4(socket_.get_handle(), nullptr, nullptr, SOCK_CLOEXEC));
  }
  return peer;
}

// A listener with a queue of length 0 has room for one connection that nobody accepts. The system
// then drops every further request to connect.
SilentAddress::SilentAddress(uint16_t port) : LoopbackListener(port, 0) {
  QOL_Time_Value timeout(kTestPatience);
  check(QOL_Tcp_Connector().connect_timeout(&filler_, address(), &timeout) == 0 &&
            QOL_OS::wait_socket_ready(socket_.get_handle(), &timeout, QOL_OS::kReadable) > 0,
        "cannot fill the queue");
}
