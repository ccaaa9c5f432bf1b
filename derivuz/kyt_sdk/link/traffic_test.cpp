// Traffic between the senders' threads and a backend that behaves.
#include <algorithm>
#include <future>
#include <map>
#include <optional>
#include <set>
#include <sstream>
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

// The game takes a few frames in each pass. Each player's frames come on another connection.
TEST_F(Traffic, FromTheBackendWaitsUntilTheGameHasRoomForIt) {
  constexpr int kFrames = 1000;
  const struct {
    const char* what;
    uint32_t command;
    uint32_t pipe_size;
  } kCases[] = {
      {"packets", kDataForClient, 1 << 20},
      {"punishments", kPunishClient, 1 << 20},
      {"packets, with a pipe for little more than the longest one", kDataForClient, 70'000},
  };
  const HandMovedClock clock;  // stands still: on a busy machine, the game may need seconds
  const Running game;
  start();
  for (const auto& [what, command, pipe_size] : kCases) {
    SCOPED_TRACE(what);
    const auto settings = std::make_shared<Config>(*config());
    settings->base_config_.socket_bus_recv_buf_size_ = pipe_size;
    set_config(settings);
    KytSdkBusMgr::instance().reload();
    backend_.answer(kChannelData, [command](const WireMessage& asked) {
      std::string frames;
      for (int i = 0; i < kFrames; ++i) {
        std::string body = asked.body + std::to_string(i);
        body.resize(2000, ' ');
        frames += asked.reply(command, body).encode();
      }
      return frames;
    });
    for (const uint32_t player : {0, 1, 2}) send(player, std::to_string(player) + " ");

    std::map<int, int> next;  // by player
    for (int i = 0; i < kConnections * kFrames; ++i) {
      if (i % 20 == 0) std::this_thread::sleep_for(std::chrono::microseconds(500));
      std::istringstream body(receive());
      int player = -1, number = -1;
      body >> player >> number;
      ASSERT_EQ(number, next[player]++) << "player " << player;
    }
  }
}

// Each player's frames come on another connection.
TEST_F(Traffic, FromTheBackendComesOnAllConnectionsWhileTheGameIsBehind) {
  constexpr int kFrames = 2000;
  const HandMovedClock clock;
  const Running game;
  settings_->base_config_.socket_bus_recv_buf_size_ = 1 << 20;
  start();
  backend_.answer(kChannelData, [](const WireMessage& asked) {
    const std::string frame =
        asked.reply(kDataForClient, asked.body + std::string(2000, ' ')).encode();
    std::string frames;
    for (int i = 0; i < kFrames; ++i) frames += frame;
    return frames;
  });
  backend_.hold_answers(true);
  for (const char* player : {"0", "1", "2"}) send(*player - '0', player);
  ASSERT_EQ(backend_.wait_for_messages(kConnections).size(), size_t{kConnections});
  backend_.hold_answers(false);

  std::map<char, int> came;  // by player
  for (int i = 0, most = 0; most < kFrames; ++i) {
    if (i % 20 == 0) std::this_thread::sleep_for(std::chrono::microseconds(500));
    most = std::max(most, ++came[receive().front()]);
  }
  for (const char player : {'0', '1', '2'}) EXPECT_GT(came[player], kFrames / 10) << player;
}

// A backend that can't write may stop reading. So it waits for a game that is behind, but not for
// long.
TEST_F(Traffic, FromTheBackendIsReadThoughTheGameStaysBehind) {
  constexpr uint64_t kFrames = 10'000;  // more than the pipe and the system hold
  std::string frames;
  for (uint64_t i = 0; i < kFrames; ++i)
    frames += WireMessage{.command = kDataForClient, .body = std::string(2000, 'x')}.encode();
  HandMovedClock clock;
  connections_ = 1;
  std::optional<Running> game(std::in_place);
  start();
  ASSERT_EQ(backend_.wait_for_connections(1), 1u);
  const uint64_t before = counted(KytSdkStatId::kFramesReceived, kDataForClient);
  uint64_t sent = 0;
  const auto send_frames = [&] {
    backend_.send(frames);
    sent += kFrames;
  };
  const auto all_are_read = [&] {
    return counted(KytSdkStatId::kFramesReceived, kDataForClient) == before + sent;
  };

  send_frames();
  const std::chrono::seconds wall_clock(clock.wall().seconds());
  EXPECT_TRUE(eventually([&] {
    clock.advance(std::chrono::seconds(1));
    clock.set_wall(wall_clock);  // the counts start again from 0 every five minutes
    return all_are_read();
  }));
  for (int i = 0; i < 500; ++i) EXPECT_EQ(receive().size(), 2000u);
  send_frames();
  EXPECT_TRUE(eventually(all_are_read)) << "the game has taken some frames, but is still behind";

  while (take()) continue;
  send_frames();
  for (uint64_t i = 0; i < kFrames; ++i) ASSERT_EQ(receive().size(), 2000u) << "again, it waits";

  send_frames();
  game.reset();
  EXPECT_TRUE(eventually(all_are_read)) << "the game ends";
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

// The backend answers all that it reads, and hangs up when it can't. It reads the last byte long
// after its system has confirmed it.
TEST_F(Traffic, SentJustBeforeTheEndReachesABackendThatIsStillAnswering) {
  LoopbackListener proxy(9000);
  const FixedResolver names({{"data.test", {proxy.address().ip_text()}}});
  connections_ = 1;
  const auto read_and_answer = [&] {
    const std::string answer = WireMessage{.command = kDataForClient, .body = "x"}.encode();
    LoopbackSocket peer = proxy.accept();
    std::string all;
    char bytes[1024];
    for (ssize_t got; (got = peer.recv(bytes, sizeof(bytes))) > 0;) {
      all.append(bytes, got);
      std::this_thread::sleep_for(std::chrono::milliseconds(10));
      if (peer.send(answer.data(), answer.size()) < 0) break;
    }
    return all.find("the last leaves") != all.npos;
  };
  // On a busy machine, an answer may need longer than the link waits.
  EXPECT_TRUE(eventually([&] {
    auto has_read_all = std::async(std::launch::async, read_and_answer);
    start();
    EXPECT_TRUE(eventually(all_connected));
    for (int i = 0; i < 300; ++i) EXPECT_EQ(try_to_send(1, "a player leaves", kDeleteUser), 0);
    EXPECT_EQ(try_to_send(1, "the last leaves", kDeleteUser), 0);
    KytSdkIOTask::instance().finish(kTestPatience);
    KytSdkEventHandlerMgr::instance().remove_all();
    return has_read_all.get();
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
