// Traffic between the senders' threads and a backend that behaves.
#include <algorithm>
#include <map>
#include <set>
#include <string>
#include <thread>
#include <vector>

#include "derivuz/kyt_sdk/base/log/log.h"
#include "derivuz/kyt_sdk/link/testing/traffic_fixture.h"
#include "testing/hand_moved_clock.h"
#include "testing/log_lines.h"

namespace kyt_sdk_impl {
namespace {

using namespace commands;

TEST_F(Traffic, OfEachPlayerArrivesWholeOnceAndInOrder) {
  constexpr int kThreads = 8, kPlayers = 5, kFrames = 1000;
  echo();
  start();

  std::vector<std::thread> senders;
  for (uint32_t thread = 0; thread < kThreads; ++thread) {
    senders.emplace_back([thread] {
      for (int i = 0; i < kFrames; ++i) {
        const uint32_t player = thread * kPlayers + i % kPlayers + 1;
        std::string body = std::to_string(i);
        body.resize(i % 500 == 0 ? 60'000 : body.size() + i % 300, '.');
        send(player, body);
      }
    });
  }
  std::map<std::string, int> replies;
  for (int i = 0; i < kThreads * kFrames && !replies.contains("nothing came"); ++i)
    ++replies[receive()];
  for (auto& sender : senders) sender.join();

  const auto messages = backend_.wait_for_messages(kThreads * kFrames);
  ASSERT_EQ(messages.size(), size_t{kThreads * kFrames});
  std::map<uint32_t, int> next;             // by player
  std::map<uint32_t, std::set<int>> taken;  // connections, by uin % kConnections
  for (const auto& message : messages) {
    const int first = static_cast<int>((message.uin - 1) % kPlayers);
    int& expected = next.try_emplace(message.uin, first).first->second;
    ASSERT_EQ(std::stoi(message.body), expected) << "player " << message.uin;
    expected += kPlayers;
    taken[message.light_uin % kConnections].insert(message.connection);
  }
  EXPECT_EQ(taken.size(), size_t{kConnections});
  for (const auto& [number, connections] : taken) EXPECT_EQ(connections.size(), 1u) << number;
  EXPECT_EQ(backend_.faults(), std::vector<std::string>{});
  for (const auto& [body, count] : replies) ASSERT_EQ(count, kThreads) << body;
}

TEST_F(Traffic, FromTheBackendMayComeInAnyPieces) {
  std::string frames;
  for (int i = 0; i < 100; ++i) {
    frames += WireMessage{.command = kDataForClient, .body = std::to_string(i)}.encode();
  }
  backend_.answer(kChannelData, [&](const WireMessage& asked) {
    const size_t half = frames.size() / 2 + 33;
    return asked.body == "first half" ? frames.substr(0, half) : frames.substr(half);
  });
  start();
  send(1, "first half");
  for (int i = 0; i < 50; ++i) ASSERT_EQ(receive(), std::to_string(i));
  send(1, "second half");
  for (int i = 50; i < 100; ++i) ASSERT_EQ(receive(), std::to_string(i));
}

TEST_F(Traffic, WaitsForABackendThatPauses) {
  connections_ = 1;
  start();
  ASSERT_EQ(backend_.wait_for_connections(1), 1u);
  backend_.stop_reading(true);
  const uint64_t exhausted = counted(KytSdkStatId::kPoolExhausted);
  size_t accepted = 0;
  const std::string body(60'000, 'x');
  EXPECT_TRUE(eventually([&] {
    int32_t result;
    while ((result = try_to_send(1, body)) == 0) ++accepted;
    // The I/O thread may still make room, until the buffers are used up as well.
    return result == kSendPipeFull && counted(KytSdkStatId::kPoolExhausted) > exhausted;
  }));
  backend_.stop_reading(false);
  EXPECT_EQ(backend_.wait_for_messages(accepted).size(), accepted);
}

TEST_F(Traffic, MovesToTheNewNamesOnceTheyAreLookedUp) {
  start();
  const int first = connection_of(1);
  StandInBackend other;
  const FixedResolver names({{"moved.test", {other.ip()}}});
  const ProxyDomains domains{"moved.test", "", nullptr, nullptr};
  KytSdkEnvironmentControler::instance().set_customized_domain_and_network(domains, 1);
  KytSdkFramework::set_need_reconnect_by_hot_update(true);

  HandMovedClock clock;
  clock.advance(std::chrono::minutes(1));
  EXPECT_EQ(connection_of(1), first);
  KytSdkProxyAddresses::instance().update_all_proxy_ip_info();
  // The I/O thread looks at the clock when a frame wakes it.
  ASSERT_TRUE(eventually([&] {
    clock.advance(std::chrono::minutes(1));
    send(1, "hello there");
    return !other.wait_for_messages(0).empty();
  }));
  EXPECT_EQ(other.wait_for_messages(1).at(0).body, "hello there");
}

// The backend is busy when the link ends, and reads on a moment later.
TEST_F(Traffic, SentJustBeforeTheEndStillLeaves) {
  constexpr size_t kFrames = 20;  // more than the system takes for a connection
  start();
  ASSERT_EQ(backend_.wait_for_connections(kConnections), size_t{kConnections});
  backend_.stop_reading(true);
  for (size_t i = 0; i < kFrames; ++i) send(1, std::string(60'000, 'x'));
  std::thread backend([this] {
    std::this_thread::sleep_for(std::chrono::milliseconds(10));
    backend_.stop_reading(false);
  });
  KytSdkIOTask::instance().finish(kTestPatience);
  backend.join();
  EXPECT_EQ(backend_.wait_for_messages(kFrames).size(), kFrames);
}

// Packets fill the buffers and the pipe, and the line is narrow: the backend reads 1.5 MB a second.
TEST_F(Traffic, ThatMustNotBeLostLeavesAtTheEndBeforePackets) {
  constexpr size_t kPlayers = 1000;
  connections_ = 1;
  backend_.answer(kChannelData, [](const WireMessage&) {
    std::this_thread::sleep_for(std::chrono::milliseconds(40));
    return "";
  });
  start();
  ASSERT_TRUE(eventually(all_connected));
  const std::string packet(60'000, 'x');
  const uint64_t exhausted = counted(KytSdkStatId::kPoolExhausted);
  while (try_to_send(1, packet) == 0 || counted(KytSdkStatId::kPoolExhausted) == exhausted)
    std::this_thread::yield();
  for (size_t i = 0; i < kPlayers; ++i) EXPECT_EQ(try_to_send(1, "bye", kDeleteUser), 0);

  KytSdkIOTask::instance().finish(std::chrono::seconds(2));
  EXPECT_TRUE(eventually([&] {
    return std::ranges::count(backend_.wait_for_messages(0), kDeleteUser, &WireMessage::command) ==
           kPlayers;
  }));
}

TEST_F(Traffic, ThatPiledUpInThePipeLeavesAtTheEndToo) {
  constexpr uint32_t kFrames = 10'000;  // more than the I/O thread takes at a time
  start();
  ASSERT_TRUE(eventually(all_connected));
  KytSdkIOTask::instance().finish(kTestPatience);
  for (uint32_t uin = 1; uin <= kFrames; ++uin) send(uin, "bye");
  KytSdkIOTask::instance().svc();  // does what the thread does when it is told to end
  EXPECT_EQ(backend_.wait_for_messages(kFrames).size(), kFrames);
}

TEST_F(Traffic, ToOneProxyMovesWhileTheOthersNewNameIsUnknown) {
  start("data.test");
  ASSERT_TRUE(eventually(all_connected));
  StandInBackend other;
  const FixedResolver names({{"moved.test", {other.ip()}}});
  const ProxyDomains domains{"moved.test", "nowhere.test", nullptr, nullptr};
  KytSdkEnvironmentControler::instance().set_customized_domain_and_network(domains, 1);
  KytSdkFramework::set_need_reconnect_by_hot_update(true);
  KytSdkProxyAddresses::instance().update_all_proxy_ip_info();
  HandMovedClock clock;
  EXPECT_TRUE(eventually([&] {
    clock.advance(std::chrono::minutes(1));
    send(1, "hello there");
    return !other.wait_for_messages(0).empty();
  }));
}

// When a process ends with an unread answer, the system resets the connection, and drops what it
// has yet to send. So the link also waits for frames that the system has taken already.
TEST_F(Traffic, ThatOnlyTheSystemHoldsIsWaitedForAtTheEnd) {
  start();
  ASSERT_TRUE(eventually(all_connected));
  ASSERT_EQ(backend_.wait_for_connections(kConnections), size_t{kConnections});
  backend_.stop_reading(true);
  for (int i = 0; i < 4; ++i)
    send(1, std::string(60'000, 'x'));  // more than the backend's host takes
  const LogLines log(kLogError);
  KytSdkIOTask::instance().finish();
  ASSERT_EQ(log.lines().size(), 1u);
  EXPECT_NE(log.lines()[0].find("have not reached the backend"), std::string::npos);
}

}  // namespace
}  // namespace kyt_sdk_impl
