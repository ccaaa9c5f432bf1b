// Traffic with a backend that is gone, ends its connections, or sends nonsense.
#include <algorithm>
#include <functional>
#include <string>

#include "commlib/qollib/os/net/socket_transfer.h"
#include "commlib/qollib/os/net/tcp_options.h"
#include "derivuz/kyt_sdk/base/log/log.h"
#include "derivuz/kyt_sdk/link/testing/traffic_fixture.h"
#include "testing/hand_moved_clock.h"
#include "testing/log_lines.h"
#include "testing/process/fresh_process.h"

namespace kyt_sdk_impl {
namespace {

using namespace commands;

TEST_F(Traffic, ResumesByItself) {
  const std::string frame = WireMessage{.command = kDataForClient, .body = "late"}.encode();
  const struct {
    const char* behaviour;
    std::function<void()> trouble;
  } kCases[] = {
      {"starts later than the link", [&] { backend_.start(); }},
      {"closes its connections", [&] { backend_.close_connections(); }},
      {"is killed and started again",
       [&] {
         backend_.stop();
         backend_.start();
       }},
      {"closes in the middle of a frame",
       [&] {
         backend_.send(frame.substr(0, 70));
         backend_.close_connections();
       }},
  };
  echo();
  backend_.stop();
  start();
  for (const auto& [behaviour, trouble] : kCases) {
    trouble();
    // Frames that were on their way may be lost, but later ones come through.
    EXPECT_TRUE(eventually([&] {
      send(1, behaviour);
      return take() == behaviour;
    })) << behaviour;
  }
}

// The connections to both proxies share the buffers.
TEST_F(Traffic, ToOneProxyGoesOnWhileTheOtherReadsNothing) {
  StandInBackend business;
  const FixedResolver names({{"data.test", {backend_.ip()}}, {"busi.test", {business.ip()}}});
  connections_ = 1;
  start("busi.test");
  ASSERT_EQ(backend_.wait_for_connections(1), 1u);
  backend_.stop_reading(true);
  const std::string much(60'000, 'x');
  const uint64_t exhausted = counted(KytSdkStatId::kPoolExhausted);
  while (counted(KytSdkStatId::kPoolExhausted) == exhausted) try_to_send(1, much);

  const FrameHeading heading{.command = 7, .receiver = {2014, 0}, .proxy = {kBusiProxy, 0}};
  EXPECT_TRUE(eventually([&] { return KytSdkIOHelper::send_data(heading, "hello", 5) == 0; }));
  EXPECT_EQ(business.wait_for_messages(1).size(), 1u);
}

TEST_F(Traffic, FlowsWithFewerBuffersThanConnections) {
  constexpr uint32_t kFrames = 2000;
  settings_->base_config_.max_mem_pool_capacity_ = 0;  // the pool gets 16 buffers
  connections_ = 40;
  start();
  ASSERT_TRUE(eventually(all_connected));
  for (uint32_t i = 0; i < kFrames; ++i) send(i, "hello");
  EXPECT_EQ(backend_.wait_for_messages(kFrames).size(), kFrames);
}

// Replaces four bytes of a frame by a number in network order.
std::string with(std::string frame, size_t offset, uint32_t number) {
  for (int i = 0; i < 4; ++i) frame[offset + i] = static_cast<char>(number >> (24 - 8 * i));
  return frame;
}

TEST_F(Traffic, WithHostileBytesEndsTheirConnectionAlone) {
  const std::string plain = WireMessage{.command = kDataForClient, .body = "x"}.encode();
  const std::string extended = WireMessage{.extension = "", .command = kDataForClient}.encode();
  // Where the length of the app frame stands, or that of the extension if there is one.
  constexpr size_t kBehindLightHead = 50;
  std::string noise;
  for (int i = 0; i < 70'000; ++i) noise += static_cast<char>(i * 31 >> 3 | 0x80);

  const struct {
    const char* what;
    std::string bytes;
  } kCases[] = {
      {"a length of 0", with(plain, 0, 0)},
      {"a length of 99", with(plain, 0, 99)},
      {"a length of 65537", with(plain, 0, 65537)},
      {"the longest length", with(plain, 0, 0xFFFFFFFF)},
      {"an app frame shorter than its head", with(plain, kBehindLightHead, 49)},
      {"an app frame past the end", with(plain, kBehindLightHead, 52)},
      {"an extension past the end", with(extended, kBehindLightHead, 60'000)},
      {"the longest extension", with(extended, kBehindLightHead, 0xFFFFFFFF)},
      {"noise", noise},
  };
  start();
  for (const auto& [what, bytes] : kCases) {
    SCOPED_TRACE(what);
    ASSERT_TRUE(eventually(all_connected));
    const int first = connection_of(1), second = connection_of(2), third = connection_of(3);
    backend_.answer(kChannelData + 1, [&](const WireMessage&) { return bytes; });
    ASSERT_EQ(try_to_send(1, "?", kChannelData + 1), 0);
    backend_.wait_for_messages(++messages_);
    ASSERT_TRUE(eventually([] { return !all_connected(); }));
    EXPECT_GT(connection_of(1), first);
    EXPECT_EQ(connection_of(2), second);
    EXPECT_EQ(connection_of(3), third);
  }
}

TEST_F(Traffic, WithABadAccountLosesThatFrameAlone) {
  const std::string named =
      WireMessage{.command = kDataForClient, .player = WirePlayer{"abc"}}.encode();
  const std::string bad = with(named, named.size() - 4, 1000);
  backend_.answer(kChannelData + 1, [&](const WireMessage& asked) {
    return asked.reply(kDataForClient, "before it").encode() + bad +
           asked.reply(kDataForClient, "behind it").encode();
  });
  start();
  const int connection = connection_of(1);
  ASSERT_EQ(try_to_send(1, "?", kChannelData + 1), 0);
  backend_.wait_for_messages(++messages_);
  EXPECT_EQ(receive(), "before it");
  EXPECT_EQ(receive(), "behind it");
  EXPECT_EQ(connection_of(1), connection);
}

// The connect has failed, though the peer has written a frame before.
TEST_F(Traffic, ClosesAConnectionThatWasResetBeforeItStood) {
  LoopbackListener proxy(9000);
  QOL_Select_Reactor reactor;
  KytSdkBufMemPool pool;
  KytSdkTCPEventHandler connection(kDataProxy, &reactor, pool);
  ASSERT_EQ(connection.reconnect_to(proxy.address().ip_text()), 0);
  const std::string frame = WireMessage{.command = kDataForClient, .body = "busy"}.encode();
  LoopbackSocket peer = proxy.accept();
  peer.send_n(frame.data(), frame.size());
  peer.reset();
  EXPECT_TRUE(eventually([&] {
    QOL_Time_Value timeout;
    int ready_count = 0;
    reactor.handle_events(&timeout, &ready_count);
    return !connection.is_valid();
  }));
}

// The system ends a connection whose host is silent. In this test, it waits only a millisecond.
TEST_F(Traffic, AvoidsAHostWhoseConnectionEndedWithATimeOut) {
  start();
  const LoopbackListener silent(9000);
  const std::string silent_ip = silent.address().ip_text();
  const FixedResolver names({{"data.test", {silent_ip, backend_.ip()}}});
  KytSdkProxyAddresses::instance().update_all_proxy_ip_info();
  QOL_Select_Reactor reactor;
  KytSdkBufMemPool pool;
  KytSdkTCPEventHandler connection(kDataProxy, &reactor, pool);
  const auto handle_events = [&] {
    QOL_Time_Value timeout;
    int ready_count = 0;
    reactor.handle_events(&timeout, &ready_count);
  };
  ASSERT_EQ(connection.reconnect_to(silent_ip), 0);
  ASSERT_TRUE(eventually([&] {
    handle_events();
    return connection.is_status_normal();
  }));
  QOL_OS::break_after_silence(connection.get_handle(), QOL_Time_Value(0, 1000));
  const std::string more_than_fits(10 << 20, 'x');
  QOL_OS::send(connection.get_handle(), more_than_fits.data(), more_than_fits.size(), 0);
  ASSERT_TRUE(eventually([&] {
    handle_events();
    return !connection.is_valid();
  }));
  for (int i = 0; i < 20; ++i)
    EXPECT_EQ(KytSdkProxyAddresses::instance().random_select_ip(kDataProxy), backend_.ip());
}

TEST_F(Traffic, SaysThatAFrameIsTooLongForThePipe) {
  start();
  ASSERT_TRUE(eventually(all_connected));
  const LogLines log(kLogError);
  const std::string longest =
      WireMessage{.command = kDataForClient, .body = std::string(65536 - 100, 'x')}.encode();
  backend_.answer(kChannelData, [&](const WireMessage& asked) {
    return longest + asked.reply(kDataForClient, "next").encode();
  });
  send(1, "?");
  EXPECT_EQ(receive(), "next");
  ASSERT_EQ(log.lines().size(), 1u);
  EXPECT_NE(log.lines()[0].find("too long"), std::string::npos) << log.lines()[0];
}

TEST_F(Traffic, CountsConnectionsThatAreAddedAfterTheStart) {
  start();
  KytSdkIOTask::instance().finish();  // the reactor is this thread's now
  const uint64_t before = counted(KytSdkStatId::kConnectionsAdded, kDataProxy);
  KytSdkEventHandlerMgr table;
  const LogLines log(kLogError);
  table.init_connect();
  EXPECT_EQ(counted(KytSdkStatId::kConnectionsAdded, kDataProxy), before);

  const auto more = std::make_shared<Config>(*config());
  more->connect_config_.data_proxy_link_cnt_ = kConnections + 2;
  set_config(more);
  table.reconnect_if_need();
  EXPECT_EQ(counted(KytSdkStatId::kConnectionsAdded, kDataProxy), before + 2);
  EXPECT_EQ(log.text(), "") << "a first connection is no repair";
}

TEST(ProxyWithoutAddress, IsCountedByProxyOnlyForItsFirstConnection) {
  in_fresh_process([] {
    const HandMovedClock clock;
    const LogLines log(kLogError);
    KytSdkEventHandlerMgr table;
    table.init_connect();
    for (int i = 0; i < 3; ++i) table.reconnect_if_need();

    const auto counted = [](uint32_t sub_id) {
      return KytSdkReporter::instance().value(KytSdkStatId::kNoAddressToConnect, 0, sub_id);
    };
    EXPECT_EQ(counted(kDataProxy), 1u);
    EXPECT_EQ(counted(kBusiProxy), 1u);
    EXPECT_EQ(counted(0), 2 * 3u);
    for (const char* once :
         {"can't find ip list", "fail to get new connect ip", "never get any IP"}) {
      const auto tells_it = [&](const std::string& line) { return line.find(once) != line.npos; };
      EXPECT_EQ(std::ranges::count_if(log.lines(), tells_it), 1) << once;
    }
  });
}

}  // namespace
}  // namespace kyt_sdk_impl
