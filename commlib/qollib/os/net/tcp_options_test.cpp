/*
 * Checks that break_after_silence() also ends a connect that gets no answer, by starting one
 * without blocking and waiting for it to fail.
 */
#include "commlib/qollib/os/net/tcp_options.h"

#include <gtest/gtest.h>

#include "commlib/qollib/net/tcp_connector.h"
#include "commlib/qollib/os/error_number.h"
#include "commlib/qollib/os/net/socket_wait.h"
#include "testing/network/loopback_tcp.h"

namespace {

TEST(TcpOptions, AConnectBreaksWhenTheHostKeepsSilent) {
  const SilentAddress server;
  LoopbackSocket socket;
  ASSERT_EQ(socket.open(AF_INET, 0, false), 0);
  ASSERT_EQ(QOL_OS::break_after_silence(socket.get_handle(), QOL_Time_Value(0, 100'000)), 0);
  ASSERT_EQ(QOL_Tcp_Connector().connect(&socket, server.address(), true), -1);
  ASSERT_EQ(errno, QOL_OS::kInProgress);
  QOL_Time_Value timeout(10);
  // A broken connection counts as writable, so the wait succeeds here; the recv() below then
  // fetches the actual error.
  EXPECT_GT(QOL_OS::wait_socket_ready(socket.get_handle(), &timeout, QOL_OS::kWritable), 0);
  char byte;
  EXPECT_EQ(socket.recv(&byte, 1), -1);
  EXPECT_EQ(errno, QOL_OS::kTimedOut);
}

}  // namespace
