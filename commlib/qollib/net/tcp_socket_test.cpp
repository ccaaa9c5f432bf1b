#include "commlib/qollib/net/tcp_socket.h"

#include <gtest/gtest.h>

#include <cerrno>
#include <chrono>
#include <cstring>
#include <string>
#include <thread>

#include "commlib/qollib/net/tcp_connector.h"
#include "commlib/qollib/os/error_number.h"
#include "commlib/qollib/os/net/socket_transfer.h"
#include "commlib/qollib/os/net/socket_wait.h"
#include "testing/eventually.h"
#include "testing/network/loopback_tcp.h"

namespace {

class TcpSocket : public testing::Test {
 protected:
  void SetUp() override {
    QOL_Time_Value timeout(10);
    ASSERT_EQ(QOL_Tcp_Connector().connect_timeout(&socket_, server_.address(), &timeout), 0);
    peer_ = server_.accept();
  }

  LoopbackListener server_;
  LoopbackSocket socket_;
  LoopbackSocket peer_;
};

TEST_F(TcpSocket, ReceivesTheWholeLengthOrFails) {
  enum Ending { kStays, kCloses, kResets };
  const struct {
    const char* what;
    const char* sent;
    Ending ending;
    ssize_t result;
    int error;
  } cases[] = {
      {"all bytes", "0123456789", kStays, 10, 0},
      {"too few, then silence", "012345", kStays, -1, QOL_OS::kTimedOut},
      {"nothing", "", kStays, -1, QOL_OS::kTimedOut},
      {"too few, then the end", "012345", kCloses, 0, 0},
      {"a reset", "", kResets, -1, QOL_OS::kConnectionReset},
  };
  for (const auto& c : cases) {
    SCOPED_TRACE(c.what);
    socket_.close();
    SetUp();
    peer_.send_n(c.sent, strlen(c.sent));
    if (c.ending == kCloses) peer_.close();
    if (c.ending == kResets) peer_.reset();

    char buffer[10];
    QOL_Time_Value timeout(0, 20000);
    errno = ENOENT;  // left by an earlier call
    EXPECT_EQ(socket_.recv_n(buffer, sizeof(buffer), &timeout), c.result);
    EXPECT_EQ(errno, c.error);
    EXPECT_EQ(timeout.is_positive(), c.error != QOL_OS::kTimedOut);
  }
}

TEST_F(TcpSocket, SpreadsOneTimeOutOverSeveralCalls) {
  constexpr std::chrono::milliseconds kLate(30);
  QOL_Time_Value timeout(300);
  // On a busy machine, the byte may arrive before the call, which then takes no time. So try again.
  EXPECT_TRUE(eventually([&] {
    const std::jthread sender([&] {
      std::this_thread::sleep_for(kLate);
      peer_.send_n("a", 1);
    });
    char byte;
    EXPECT_EQ(socket_.recv_n_timeout(&byte, 1, timeout), 1);
    return timeout.duration() <= std::chrono::seconds(300) - 2 * kLate;
  }));
  EXPECT_TRUE(timeout.is_positive());
}

TEST_F(TcpSocket, SendsMoreThanTheBuffersHold) {
  const std::string sent(8 << 20, 'x');
  QOL_Time_Value no_time;
  EXPECT_EQ(socket_.send_n_timeout(sent.data(), sent.size(), no_time), -1);
  EXPECT_EQ(errno, QOL_OS::kTimedOut);

  std::thread reader([&] {
    std::string received(sent.size(), 0);
    while (peer_.recv(received.data(), received.size()) > 0) continue;
  });
  QOL_Time_Value timeout(30);
  EXPECT_EQ(socket_.send_n(sent.data(), sent.size(), &timeout), ssize_t(sent.size()));
  socket_.shutdown(SHUT_WR);
  reader.join();
}

TEST_F(TcpSocket, SendingToAClosedPeerFailsQuietly) {
  peer_.reset();
  EXPECT_EQ(socket_.send("a", 1), -1);
  EXPECT_EQ(socket_.send("a", 1), -1) << "no SIGPIPE ends the process";
}

TEST_F(TcpSocket, SelectLeavesTheReadySocketsInTheSets) {
  peer_.send_n("a", 1);
  QOL_OS::SocketSet read{socket_.get_handle(), peer_.get_handle()};
  QOL_OS::SocketSet write{peer_.get_handle()};
  QOL_OS::SocketSet exception{socket_.get_handle()};
  QOL_Time_Value timeout(10);
  EXPECT_EQ(QOL_OS::select(&read, &write, &exception, &timeout), 2);
  EXPECT_EQ(read, QOL_OS::SocketSet{socket_.get_handle()});
  EXPECT_EQ(write, QOL_OS::SocketSet{peer_.get_handle()});
  EXPECT_TRUE(exception.empty());

  EXPECT_EQ(QOL_OS::select(nullptr, nullptr, nullptr, nullptr), -1) << "nothing to wait for";
}

TEST(SocketHandle, SaysWhyItDoesNotBind) {
  const QOL_Sockaddr_In any("127.0.0.1", 0);
  QOL_Socket_Handle socket;
  errno = 0;
  EXPECT_EQ(socket.open(SOCK_STREAM, &any, AF_INET6, 0, false, false), -1);
  EXPECT_EQ(errno, QOL_OS::kInvalid);
  errno = 0;
  EXPECT_EQ(socket.bind(nullptr), -1);
  EXPECT_EQ(errno, QOL_OS::kInvalid);
}

TEST(UdpSocket, RefusesToCutADatagramShort) {
  const QOL_Sockaddr_In any("127.0.0.1", 0);
  QOL_Socket_Handle receiver, sender;
  QOL_Sockaddr_In address;
  ASSERT_EQ(receiver.open(SOCK_DGRAM, &any, 0, 0, false, false), 0);
  ASSERT_EQ(sender.open(SOCK_DGRAM, AF_INET, 0, false, false), 0);
  ASSERT_EQ(receiver.getsockname(&address), 0);

  char buffer[4];
  QOL_Time_Value timeout(10);
  const auto receive = [&](int flags) {
    return QOL_OS::recvfrom(receiver.get_handle(), buffer, sizeof(buffer), nullptr, nullptr,
                            &timeout, flags);
  };
  for (const char* datagram : {"too long", "fits"}) {
    QOL_OS::sendto(sender.get_handle(), datagram, strlen(datagram), 0, address.address(),
                   address.length());
  }
  EXPECT_EQ(receive(MSG_PEEK), 4);
  EXPECT_EQ(receive(0), -1);
  EXPECT_EQ(errno, QOL_OS::kMessageTooLong);
  EXPECT_EQ(receive(0), 4);
  receiver.close();
  sender.close();
}

TEST(UdpSocket, WaitsForADatagramNoLongerThanItsTimeOut) {
  const QOL_Sockaddr_In any("127.0.0.1", 0);
  QOL_Socket_Handle socket;
  QOL_Sockaddr_In own, sender;
  ASSERT_EQ(socket.open(SOCK_DGRAM, &any, 0, 0, false, false), 0);
  ASSERT_EQ(socket.getsockname(&own), 0);
  const int handle = socket.get_handle();
  char byte;
  socklen_t length = sender.length();

  QOL_Time_Value moment(0, 10000);
  EXPECT_EQ(QOL_OS::recvfrom_timeo(handle, &byte, 1, nullptr, nullptr, moment, 0), -1);
  EXPECT_EQ(errno, QOL_OS::kTimedOut);
  EXPECT_EQ(QOL_OS::recvfrom(handle, &byte, 1, nullptr, nullptr, &moment, 0), -1);
  EXPECT_EQ(errno, QOL_OS::kTimedOut);

  QOL_OS::sendto(handle, "a", 1, 0, own.address(), own.length());
  EXPECT_EQ(
      QOL_OS::recvfrom_timeo(handle, &byte, 1, sender.address(), &length, QOL_Time_Value(10), 0),
      1);
  EXPECT_EQ(sender, own);
  socket.close();
}

TEST(WaitSocketReady, FailsForAHandleThatDoesNotExist) {
  for (const int handle : {-1, 1'000'000}) {
    QOL_Time_Value timeout(1);
    EXPECT_EQ(QOL_OS::wait_socket_ready(handle, &timeout, QOL_OS::kReadable), -1) << handle;
    EXPECT_EQ(errno, EBADF);
  }
}

}  // namespace
