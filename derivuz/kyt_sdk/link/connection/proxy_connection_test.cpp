// One connection, without the I/O thread: how often it tries, and what it says of lost frames.
#include "derivuz/kyt_sdk/link/connection/proxy_connection.h"

#include <gtest/gtest.h>
#include <unistd.h>

#include <chrono>
#include <functional>
#include <string>

#include "commlib/qollib/net/select_reactor.h"
#include "commlib/qollib/os/net/tcp_options.h"
#include "derivuz/kyt_sdk/base/sdk_state.h"
#include "derivuz/kyt_sdk/link/address/proxy.h"
#include "testing/backend/wire_message.h"
#include "testing/eventually.h"
#include "testing/hand_moved_clock.h"
#include "testing/network/loopback_tcp.h"

namespace kyt_sdk_impl {
namespace {

using std::chrono::milliseconds;
using std::chrono::seconds;

class ProxyConnection : public testing::Test {
 protected:
  ProxyConnection() { KytSdkFramework::set_init_succ(true); }
  ~ProxyConnection() override {
    KytSdkFramework::set_init_succ(false);
    KytSdkTCPEventHandler::set_loss_listener(nullptr);
  }

  // Sends and receives until this has happened.
  bool work_until(const std::function<bool()>& happened) {
    return eventually([&] {
      QOL_Time_Value timeout;
      int ready_count = 0;
      reactor_.handle_events(&timeout, &ready_count);
      if (connection_.has_frames()) connection_.write_all_data_to_peer();
      return happened();
    });
  }

  // Connects to proxy_, and returns its end of the connection.
  LoopbackSocket connect() {
    EXPECT_EQ(connection_.reconnect_to(proxy_.address().ip_text()), 0);
    EXPECT_TRUE(work_until([&] { return connection_.is_status_normal(); }));
    return proxy_.accept();
  }

  bool ends() {
    return work_until([&] { return !connection_.is_valid(); });
  }

  HandMovedClock clock_;
  LoopbackListener proxy_{9000};
  QOL_Select_Reactor reactor_;
  KytSdkBufMemPool pool_;
  KytSdkTCPEventHandler connection_{kDataProxy, &reactor_, pool_};
};

TEST_F(ProxyConnection, TriesOnceASecondAfterTenSecondsInVain) {
  const LoopbackAddress nobody(9000);
  const auto refused = [&] { connection_.reconnect_to(nobody.address().ip_text()); };
  const struct {
    const char* behaviour;
    std::function<void()> try_in_vain;
  } kCases[] = {
      {"the host refuses", refused},
      {"a load balancer hangs up, since nothing serves behind it", [&] { connect(); }},
      {"the host refuses after a connection that has lasted", refused},
  };
  const auto pause = [&] {
    constexpr milliseconds kStep(50);
    milliseconds time{0};
    for (; !connection_.may_reconnect(); time += kStep) clock_.advance(kStep);
    return time;
  };
  for (const auto& [behaviour, try_in_vain] : kCases) {
    SCOPED_TRACE(behaviour);
    for (const int expected : {100, 1000}) {
      try_in_vain();
      ASSERT_TRUE(ends());
      EXPECT_EQ(pause().count(), expected);
      clock_.advance(seconds(10));
    }
    const LoopbackSocket lasts = connect();
    clock_.advance(seconds(1));
    connection_.handle_close();
  }

  refused();
  ASSERT_TRUE(ends());
  clock_.advance(seconds(10));
  refused();
  ASSERT_TRUE(ends());
  KytSdkFramework::set_init_succ(false);
  EXPECT_EQ(pause().count(), 100) << "the game ends";
}

// A load balancer lets connections in though nothing serves behind it, and hangs up a moment later.
TEST_F(ProxyConnection, SendsNothingInItsFirstMoment) {
  static int possible_losses;
  possible_losses = 0;
  KytSdkTCPEventHandler::set_loss_listener([](auto command) { possible_losses += !command; });
  connect();
  ASSERT_TRUE(ends());
  EXPECT_EQ(possible_losses, 0);

  LightFrameHead frame[2];
  frame[0].frame_len_ = sizeof(frame);
  ASSERT_EQ(connection_.process_send_data(frame[0], clock_.uptime()), 0);
  const auto start = std::chrono::steady_clock::now();
  {
    LoopbackSocket peer = connect();
    ASSERT_TRUE(work_until([&] { return !connection_.has_frames(); }));
    EXPECT_GE(std::chrono::steady_clock::now() - start, milliseconds(100));
    char bytes[sizeof(frame)];
    QOL_Time_Value timeout(kTestPatience);
    EXPECT_EQ(peer.recv_n(bytes, sizeof(bytes), &timeout), ssize_t{sizeof(bytes)});
  }
  ASSERT_TRUE(ends());
  EXPECT_EQ(possible_losses, 1);
}

// The game has stood still. Meanwhile, the peer has written more than one read takes, and hung up.
TEST_F(ProxyConnection, SendsNothingToAPeerThatHasHungUp) {
  LightFrameHead frame[2];
  frame[0].frame_len_ = sizeof(frame);
  char bytes[sizeof(frame)];
  const auto reaches = [&](LoopbackSocket& peer) {
    QOL_Time_Value timeout(kTestPatience);
    return work_until([&] { return !connection_.has_frames(); }) &&
           peer.recv_n(bytes, sizeof(bytes), &timeout) == sizeof(bytes);
  };
  {
    LoopbackSocket peer = connect();
    ASSERT_EQ(connection_.process_send_data(frame[0], clock_.uptime()), 0);
    ASSERT_TRUE(reaches(peer));
    const std::string much = WireMessage{.body = std::string(60'000, 'x')}.encode();
    for (int i = 0; i < 3; ++i) peer.send_n(much.data(), much.size());
  }
  ASSERT_TRUE(eventually([&] { return QOL_OS::has_hung_up(connection_.get_handle()); }));
  clock_.advance(seconds(60));
  ASSERT_EQ(connection_.process_send_data(frame[0], clock_.uptime()), 0);
  ASSERT_EQ(connection_.write_all_data_to_peer(), 0);
  ASSERT_TRUE(ends());
  LoopbackSocket next = connect();
  EXPECT_TRUE(reaches(next));
}

// A game that closes one of its own descriptors twice can hit the connection's.
TEST_F(ProxyConnection, EndsIfTheGameHasClosedItsDescriptor) {
  const LoopbackSocket peer = connect();
  ASSERT_EQ(::close(connection_.get_handle()), 0);
  clock_.advance(seconds(60));
  LightFrameHead frame[2];
  frame[0].frame_len_ = sizeof(frame);
  ASSERT_EQ(connection_.process_send_data(frame[0], clock_.uptime()), 0);
  EXPECT_TRUE(ends());
  EXPECT_TRUE(connection_.has_frames()) << "the next connection sends the frame";
}

}  // namespace
}  // namespace kyt_sdk_impl
