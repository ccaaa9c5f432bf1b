#include "commlib/qollib/os/thread/interruption.h"

#include <gtest/gtest.h>

#include <functional>
#include <future>

#include "commlib/qollib/net/tcp_connector.h"
#include "commlib/qollib/os/error_number.h"
#include "commlib/qollib/os/net/socket_wait.h"
#include "commlib/qollib/thread/locks/file_lock.h"
#include "testing/files/temp_root.h"
#include "testing/hand_moved_clock.h"
#include "testing/network/loopback_tcp.h"

namespace {

using namespace std::chrono_literals;

TEST(Interruption, EndsWaitsForSocketsAndLocks) {
  const TempRoot root;
  QOL_File_Lock holder, waiter;
  holder.open("C:\\lock", O_CREAT, 0600);
  waiter.open("C:\\lock", O_CREAT, 0600);
  holder.lock_write();
  const SilentAddress silent;
  LoopbackSocket unconnected, connected;
  const LoopbackListener mute;
  ASSERT_EQ(QOL_Tcp_Connector().connect(&connected, mute.address(), false), 0);

  QOL_Time_Value hour(3600);
  const struct {
    const char* wait;
    std::function<bool()> succeeds;
  } kCases[] = {
      {"for a connection",
       [&] {
         return QOL_Tcp_Connector().connect_timeout(&unconnected, silent.address(), &hour) == 0;
       }},
      {"for bytes, without a limit",
       [&] {
         return QOL_OS::wait_socket_ready(connected.get_handle(), nullptr, QOL_OS::kReadable) != 0;
       }},
      {"for a lock", [&] { return waiter.lock_read_within(1h); }},
  };
  for (const auto& c : kCases) {
    std::atomic<bool> ending{false};
    auto outcome = std::async(std::launch::async, [&] {
      const QOL_OS::InterruptibleScope scope(ending);
      return c.succeeds();
    });
    EXPECT_EQ(outcome.wait_for(120ms), std::future_status::timeout) << c.wait;
    ending = true;
    EXPECT_FALSE(outcome.get()) << c.wait;
  }
}

TEST(Interruption, EndsAnInnerScopeWithItsOwnLimitOrWithTheOuterScope) {
  HandMovedClock clock;
  std::atomic<bool> ending{false};
  const std::atomic<bool> never{false};
  const QOL_OS::InterruptibleScope outer(ending);
  {
    const QOL_OS::InterruptibleScope inner(never, 8s);
    EXPECT_FALSE(QOL_OS::interrupted());
    clock.advance(8s);
    EXPECT_TRUE(QOL_OS::interrupted());
  }
  EXPECT_FALSE(QOL_OS::interrupted());

  const QOL_OS::InterruptibleScope inner(never, 8s);
  ending = true;
  EXPECT_TRUE(QOL_OS::interrupted());
}

TEST(Interruption, ChangesNoTimeOutWhileTheFlagIsNotSet) {
  const std::atomic<bool> never{false};
  const QOL_OS::InterruptibleScope scope(never);
  const LoopbackListener mute;
  LoopbackSocket socket;
  ASSERT_EQ(QOL_Tcp_Connector().connect(&socket, mute.address(), false), 0);

  QOL_Time_Value timeout(120ms);
  EXPECT_EQ(QOL_OS::wait_socket_ready(socket.get_handle(), &timeout, QOL_OS::kReadable), 0);
  EXPECT_EQ(errno, QOL_OS::kTimedOut);
  EXPECT_FALSE(timeout.is_positive());
  EXPECT_EQ(QOL_OS::wait_socket_ready(socket.get_handle(), &timeout, QOL_OS::kWritable), 1);
}

}  // namespace
