#include "commlib/qollib/net/tcp_connector.h"

#include <gtest/gtest.h>
#include <signal.h>

#include <atomic>
#include <cerrno>
#include <thread>

#include "commlib/qollib/os/error_number.h"
#include "commlib/qollib/os/thread/interruption.h"
#include "testing/network/loopback_tcp.h"

namespace {

TEST(TcpConnector, SaysWhyAConnectFailed) {
  LoopbackListener listening;
  LoopbackAddress refusing;
  SilentAddress silent;
  const struct {
    const QOL_Sockaddr_In& remote;
    int result;
    int error;
  } cases[] = {
      {listening.address(), 0, 0},
      {refusing.address(), -1, QOL_OS::kConnectionRefused},
      {silent.address(), -1, QOL_OS::kTimedOut},
  };
  for (const auto& c : cases) {
    LoopbackSocket socket;
    QOL_Time_Value timeout(0, 100000);
    EXPECT_EQ(QOL_Tcp_Connector().connect_timeout(&socket, c.remote, &timeout), c.result);
    EXPECT_EQ(errno, c.error);
    EXPECT_EQ(socket.get_handle() >= 0, c.result == 0) << "open only when connected";
  }
}

TEST(TcpConnector, LeavesABegunConnectOpen) {
  SilentAddress silent;
  LoopbackSocket socket;
  EXPECT_EQ(QOL_Tcp_Connector().connect(&socket, silent.address(), true), -1);
  EXPECT_EQ(errno, QOL_OS::kInProgress);
  EXPECT_GE(socket.get_handle(), 0);
}

TEST(TcpConnector, GoesOnAfterASignal) {
  static std::atomic<int> signals;
  struct sigaction count {
  }, before;
  count.sa_handler = [](int) { ++signals; };
  sigaction(SIGUSR1, &count, &before);

  SilentAddress silent;
  std::atomic<bool> ending{false}, ended{false};
  std::thread connecting([&] {
    const QOL_OS::InterruptibleScope scope(ending);
    LoopbackSocket socket;
    EXPECT_EQ(QOL_Tcp_Connector().connect(&socket, silent.address(), /*non_blocking=*/false), -1);
    EXPECT_EQ(errno, QOL_OS::kTimedOut);
    ended = true;
  });
  while (signals < 10 && !ended) {
    pthread_kill(connecting.native_handle(), SIGUSR1);
    std::this_thread::sleep_for(std::chrono::milliseconds(1));
  }
  ending = true;
  connecting.join();
  sigaction(SIGUSR1, &before, nullptr);
}

TEST(TcpConnector, BindsToALocalAddress) {
  LoopbackListener server;
  LoopbackSocket socket;
  const QOL_Sockaddr_In local("127.0.0.2", 0);
  ASSERT_EQ(QOL_Tcp_Connector().connect(&socket, server.address(), false, true, 0, &local), 0);
  QOL_Sockaddr_In used;
  ASSERT_EQ(server.accept().getpeername(&used), 0);
  EXPECT_EQ(used.ip_text(), "127.0.0.2");
}

}  // namespace
