// Traffic while a part of the backend fails: one of its hosts, one of its proxies, or all of it for
// a moment. Clients' packets may be lost then, but no message that a player joins or leaves, unless
// it has waited for a minute or was sent just after a line was cut, and no punishment.
#include <arpa/inet.h>

#include <algorithm>
#include <atomic>
#include <fstream>
#include <functional>
#include <future>
#include <optional>
#include <sstream>
#include <string>
#include <thread>
#include <utility>
#include <vector>

#include "derivuz/kyt_sdk/base/log/log.h"
#include "derivuz/kyt_sdk/link/testing/traffic_fixture.h"
#include "testing/hand_moved_clock.h"
#include "testing/log_lines.h"
#include "testing/network/loopback_tcp.h"

namespace kyt_sdk_impl {
namespace {

using std::chrono::seconds;
using namespace commands;

std::vector<std::string> numbers(int count) {
  std::vector<std::string> all;
  for (int i = 0; i < count; ++i) all.push_back(std::to_string(i));
  return all;
}

class PartialFailure : public Traffic {
 protected:
  void stop_backend() {
    const auto expected = static_cast<size_t>(connections_);
    ASSERT_EQ(backend_.wait_for_connections(expected), expected);
    ASSERT_TRUE(eventually(all_connected));
    const uint64_t closed = counted(KytSdkStatId::kLinksClosedByPeer, kDataProxy);
    backend_.stop();
    ASSERT_TRUE(eventually([&] {
      return counted(KytSdkStatId::kLinksClosedByPeer, kDataProxy) == closed + connections_;
    }));
  }

  // Starts the link with `connections` to this host, and adds one to backend_.
  void start_beside(const std::string& ip, HandMovedClock& clock, int8_t connections = 1) {
    connections_ = connections;
    {
      const FixedResolver names({{"data.test", {ip}}});
      start();
    }
    const FixedResolver names({{"data.test", {backend_.ip()}}});
    ASSERT_TRUE(eventually(all_connected));
    KytSdkProxyAddresses::instance().update_all_proxy_ip_info();
    const auto more = std::make_shared<Config>(*config());
    ++more->connect_config_.data_proxy_link_cnt_;
    set_config(more);
    clock.advance(std::chrono::minutes(1));
    send(0, "hello");  // wakes the I/O thread, which looks at the clock
    ASSERT_EQ(backend_.wait_for_connections(1), 1u);
    ASSERT_TRUE(eventually(all_connected));
  }

  // Waits until the backend has got `count` messages with this command. Returns their bodies,
  // player by player, and each player's in the order in which they came.
  std::vector<std::string> received(uint32_t command, size_t count) {
    std::vector<std::string> bodies;
    eventually([&] {
      bodies.clear();
      auto messages = backend_.wait_for_messages(0);
      std::ranges::stable_sort(messages, {}, &WireMessage::uin);
      for (const auto& message : messages) {
        if (message.command == command) bodies.push_back(message.body);
      }
      return bodies.size() >= count;
    });
    return bodies;
  }

  // So many connections that chance can't gather them at one host.
  static constexpr int8_t kMany = 40;
  void start_many_connections() {
    connections_ = kMany;
    start();
  }

  // A closed connection connects again after a pause, when a frame waits for it.
  static void go_on(HandMovedClock& clock, std::chrono::milliseconds time) {
    clock.advance(time);
    for (uint32_t uin = 0; uin < kMany; ++uin) try_to_send(uin, "hello");
  }

  // Lets all closed connections try to connect for so long.
  static void go_on_trying(HandMovedClock& clock, seconds time) {
    constexpr std::chrono::milliseconds kStep(50);
    for (std::chrono::milliseconds left = time; left.count() > 0; left -= kStep) {
      go_on(clock, kStep);
      ASSERT_TRUE(eventually([] { return KytSdkBusMgr::instance().is_send_bus_empty(); }));
    }
  }

  // Waits until these hosts together have all kMany connections.
  static bool all_come_to(const std::vector<StandInBackend*>& hosts, HandMovedClock& clock) {
    return eventually([&] {
      go_on(clock, std::chrono::milliseconds(1));
      size_t connections = 0;
      for (auto* host : hosts) connections += host->wait_for_connections(0);
      return connections == kMany;
    });
  }

  // Sends that a player joins. This may need several tries, since the I/O thread first has to make
  // room in the pipe.
  static bool join(uint32_t uin, const std::string& body) {
    return eventually([&] { return try_to_send(uin, body, kAddUser) == 0; });
  }

  // Returns how many bytes are in the system's queues between the game and this host, as a text.
  static std::string system_queues(const StandInBackend& host) {
    char address[16];
    snprintf(address, sizeof(address), "%08X:%04X", inet_addr(host.ip().c_str()), 9000);
    std::string queues;
    std::ifstream sockets("/proc/net/tcp");
    for (std::string line; std::getline(sockets, line);) {
      std::string number, local, remote, state, queue;
      std::istringstream(line) >> number >> local >> remote >> state >> queue;
      if (local == address || remote == address) queues += queue + ' ';
    }
    return queues;
  }

  // A player joins once a second while the host confirms nothing.
  static constexpr int kJoins = 20;
  void join_while_silent(StandInBackend& host, HandMovedClock& clock) {
    const size_t heard = host.wait_for_messages(0).size() + 1;
    send(1, "hello");
    ASSERT_EQ(host.wait_for_messages(heard).size(), heard);  // the connection is no longer new
    host.stop_reading(true);
    for (int i = 0; i < 4; ++i) send(1, std::string(60'000, 'x'));  // more than the host takes
    // On a busy machine, the system delivers for a while what it has taken.
    std::string queues;
    ASSERT_TRUE(eventually([&] {
      std::this_thread::sleep_for(std::chrono::milliseconds(50));
      const std::string before = std::exchange(queues, system_queues(host));
      return queues == before && KytSdkBusMgr::instance().is_send_bus_empty();
    }));
    for (const auto& number : numbers(kJoins)) {
      clock.advance(seconds(1));
      ASSERT_TRUE(join(1, number));
      ASSERT_TRUE(eventually([] { return KytSdkBusMgr::instance().is_send_bus_empty(); }));
    }
  }

  // Sends long frames with this command until the player's connection has no more room for them,
  // and one is lost. After each of them, the player joins again; `joined` gets the bodies of these
  // messages. Returns false if the pipe has no room for such a message.
  static bool crowd(uint32_t uin, uint32_t command, std::vector<std::string>* joined) {
    const uint64_t lost = counted(KytSdkStatId::kFramesLost, command);
    const std::string packet(60'000, 'x');
    for (int i = 0; counted(KytSdkStatId::kFramesLost, command) == lost; ++i) {
      const uint64_t held = counted(KytSdkStatId::kPoolExhausted);
      try_to_send(uin, packet, command);
      joined->push_back(std::to_string(i));
      joined->back().resize(1000);
      if (!join(uin, joined->back())) return false;
      eventually([&] {
        return KytSdkBusMgr::instance().is_send_bus_empty() ||
               counted(KytSdkStatId::kPoolExhausted) > held;
      });
    }
    return true;
  }

  std::optional<Running> game_{std::in_place};
};

TEST_F(PartialFailure, OfAHostThatIsDeadCostsThreeSecondsOnce) {
  const SilentAddress dead(9000);
  const std::string dead_ip = dead.address().ip_text();
  HandMovedClock clock;
  {
    const FixedResolver names({{"data.test", {dead_ip}}});
    start_many_connections();
  }
  const FixedResolver names({{"data.test", {dead_ip, backend_.ip()}}});
  KytSdkProxyAddresses::instance().update_all_proxy_ip_info();
  for (uint32_t uin = 0; uin < kMany; ++uin) ASSERT_EQ(try_to_send(uin, "early", kAddUser), 0);
  clock.advance(seconds(3));
  ASSERT_TRUE(all_come_to({&backend_}, clock));
  EXPECT_EQ(received(kAddUser, kMany).size(), size_t{kMany});
  clock.advance(seconds(50));
  for (int i = 0; i < 20; ++i)
    EXPECT_EQ(KytSdkProxyAddresses::instance().random_select_ip(kDataProxy), backend_.ip());
}

TEST_F(PartialFailure, OfAllHostsLosesNothingThatTheGameSendsMeanwhile) {
  HandMovedClock clock;
  connections_ = 1;
  start();
  stop_backend();
  for (const auto& number : numbers(100)) {
    ASSERT_EQ(try_to_send(1, number, kAddUser), 0);
    ASSERT_TRUE(eventually([] { return KytSdkBusMgr::instance().is_send_bus_empty(); }));
    // With each frame, the connection tries to connect again, and fails.
    clock.advance(KytSdkTCPEventHandler::kPauseBetweenTries.duration());
  }
  backend_.start();
  clock.advance(seconds(1));
  ASSERT_EQ(received(kAddUser, 100).size(), 100u);
  send(1, "the last");
  received(kChannelData, 1);
  EXPECT_EQ(received(kAddUser, 100), numbers(100)) << "once, and in their order";
}

TEST_F(PartialFailure, OfAllHostsLosesWhatHasWaitedForAMinute) {
  HandMovedClock clock;
  start();
  stop_backend();
  const uint64_t lost = counted(KytSdkStatId::kFramesLost, kAddUser);
  const uint64_t lost_to_proxy = counted(KytSdkStatId::kFramesLostByTarget, kDataProxy);
  for (uint32_t uin = 0; uin < 100; ++uin) try_to_send(uin, "too early", kAddUser);
  ASSERT_TRUE(eventually([] { return KytSdkBusMgr::instance().is_send_bus_empty(); }));
  clock.advance(seconds(20));
  for (uint32_t uin = 0; uin < 100; ++uin) try_to_send(uin, "in time", kAddUser);
  ASSERT_TRUE(eventually([] { return KytSdkBusMgr::instance().is_send_bus_empty(); }));
  clock.advance(seconds(41));
  EXPECT_TRUE(eventually([&] {
    return counted(KytSdkStatId::kFramesLost, kAddUser) == lost + 100 &&
           counted(KytSdkStatId::kFramesLostByTarget, kDataProxy) == lost_to_proxy + 100;
  }));
  backend_.start();
  clock.advance(seconds(1));
  EXPECT_EQ(received(kAddUser, 100), std::vector<std::string>(100, "in time"));
}

// The system takes frames for a silent host, and throws them away when it gives the host up.
TEST_F(PartialFailure, OfALineCostsOnlyTheFirstSeconds) {
  HandMovedClock clock;
  connections_ = 1;
  StandInBackend silent;
  {
    const FixedResolver names({{"data.test", {silent.ip()}}});
    start();
  }
  join_while_silent(silent, clock);
  const FixedResolver names({{"data.test", {backend_.ip()}}});
  KytSdkProxyAddresses::instance().update_all_proxy_ip_info();
  silent.stop();  // the system gives it up
  std::vector<std::string> arrived;
  ASSERT_TRUE(eventually([&] {
    arrived = received(kAddUser, 1);
    return !arrived.empty() && arrived.back() == numbers(kJoins).back();
  }));
  EXPECT_GE(arrived.size(), size_t{kJoins - 3});

  join_while_silent(backend_, clock);
  backend_.stop_reading(false);  // the line is back in time
  auto expected = numbers(kJoins);
  expected.insert(expected.begin(), arrived.begin(), arrived.end());
  EXPECT_EQ(received(kAddUser, expected.size()), expected) << "once, and in their order";
  EXPECT_EQ(backend_.wait_for_connections(0), 1u);
}

// The system goes on sending when the game has ended.
TEST_F(PartialFailure, OfALineAtTheEndOfTheGameCostsNothingIfTheLineIsBack) {
  HandMovedClock clock;
  connections_ = 1;
  start();
  join_while_silent(backend_, clock);
  ASSERT_GT(KytSdkEventHandlerMgr::instance().bytes_waiting(), 0u);
  game_.reset();
  // A moment later, the backend's system would confirm a few bytes more.
  KytSdkIOTask::instance().finish(std::chrono::milliseconds(20));
  backend_.stop_reading(false);
  EXPECT_EQ(received(kAddUser, kJoins), numbers(kJoins));
}

// In each case, the four connections to the backend get stuck one after the other.
TEST_F(PartialFailure, OfAllHostsLeavesRoomForPlayersWhoJoin) {
  const auto goes = [&] { stop_backend(); };
  const auto comes = [&] { backend_.start(); };
  const struct {
    const char* behaviour;
    uint32_t command;
    std::function<void()> begins, ends;
  } kCases[] = {
      {"the backend is gone, and clients send packets", kChannelData, goes, comes},
      {"the backend is gone, and bills are written", kLogRecord, goes, comes},
      {"the backend is gone, and players stay", kTickUser, goes, comes},
      {"the backend reads nothing", kChannelData, [&] { backend_.stop_reading(true); },
       [&] { backend_.stop_reading(false); }},
  };
  HandMovedClock clock;
  connections_ = 4;
  start();
  ASSERT_EQ(backend_.wait_for_connections(4), 4u);
  std::vector<std::string> joined;
  uint32_t player = 0;
  for (const auto& [behaviour, command, begins, ends] : kCases) {
    SCOPED_TRACE(behaviour);
    begins();
    for (int i = 0; i < 4; ++i, ++player) {
      ASSERT_TRUE(crowd(player, command, &joined));
      for (auto body : numbers(800)) {
        body.resize(1000);
        ASSERT_TRUE(join(player, body));
        joined.push_back(body);
      }
    }
    ends();
    clock.advance(seconds(1));
    EXPECT_TRUE(received(kAddUser, joined.size()) == joined)
        << "all, and each player's in their order";
  }
}

// The game takes no frames until its pipe is full of packets.
TEST_F(PartialFailure, OfTheGameCostsNoPunishment) {
  connections_ = 1;
  start();
  ASSERT_EQ(backend_.wait_for_connections(1), 1u);
  const std::string packet = WireMessage{.command = kDataForClient, .body = "a packet"}.encode();
  std::string frames;  // more than the pipe holds
  for (const auto& number : numbers(100)) {
    for (int i = 0; i < 600; ++i) frames += packet;
    frames += WireMessage{.command = kPunishClient, .body = number}.encode();
  }
  const uint64_t before = counted(KytSdkStatId::kFramesReceived, kPunishClient);
  backend_.send(frames);
  ASSERT_TRUE(eventually(
      [&] { return counted(KytSdkStatId::kFramesReceived, kPunishClient) == before + 100; }));
  std::vector<std::string> punishments;
  eventually([&] {  // a frame is counted just before it goes into the pipe
    while (const auto body = take()) {
      if (*body != "a packet") punishments.push_back(*body);
    }
    return punishments.size() >= 100;
  });
  EXPECT_EQ(punishments, numbers(100));
}

// One host is frozen, and another one is sound. As soon as the system gives the frozen one up, the
// frames that wait for it go to the sound one.
TEST_F(PartialFailure, OfOneHostIsNotFeltByTheOthersPlayers) {
  StandInBackend frozen;
  HandMovedClock clock;
  start_beside(frozen.ip(), clock);
  frozen.stop_reading(true);
  std::vector<std::string> joined;
  ASSERT_TRUE(crowd(0, kChannelData, &joined));
  ASSERT_EQ(try_to_send(0, "0", kDeleteUser), 0);
  ASSERT_TRUE(crowd(0, kBusinessData, &joined));  // these aren't perishable, and use all room
  ASSERT_EQ(try_to_send(1, "1", kDeleteUser), 0);
  EXPECT_EQ(received(kDeleteUser, 1), std::vector<std::string>{"1"});

  // The sound host closes its connection. It accepts new ones, but so does the frozen host's
  // system.
  const FixedResolver names({{"data.test", {frozen.ip(), backend_.ip()}}});
  KytSdkProxyAddresses::instance().update_all_proxy_ip_info();
  backend_.close_connections();
  ASSERT_TRUE(eventually([] { return !all_connected(); }));
  clock.advance(seconds(1));
  ASSERT_EQ(try_to_send(0, std::string(60'000, 'x'), kBusinessData), 0);  // finds no buffer
  ASSERT_EQ(try_to_send(1, "2", kDeleteUser), 0);
  EXPECT_EQ(received(kDeleteUser, 2), (std::vector<std::string>{"1", "2"}));

  clock.advance(seconds(30));
  frozen.stop();  // ends its connection, as the system does with a silent one
  EXPECT_EQ(received(kDeleteUser, 3), (std::vector<std::string>{"0", "1", "2"}));
}

// Two connections go to the busy host. One is stuck, but the other one takes something now and
// then, so the host doesn't count as frozen. When the other host goes, its connection may therefore
// move to the busy one.
TEST_F(PartialFailure, OfOneHostBringsItsPlayersToABusyOne) {
  LoopbackListener busy(9000);
  const std::string busy_ip = busy.address().ip_text();
  HandMovedClock clock;
  start_beside(busy_ip, clock, 2);
  LoopbackSocket peer = busy.accept(), stuck = busy.accept();
  std::vector<std::string> joined;
  for (const uint32_t player : {0, 1}) ASSERT_TRUE(crowd(player, kChannelData, &joined));

  const FixedResolver names({{"data.test", {busy_ip, backend_.ip()}}});
  KytSdkProxyAddresses::instance().update_all_proxy_ip_info();
  clock.advance(seconds(1));
  backend_.stop();
  auto newcomer = std::async([&] { return busy.accept().get_handle() >= 0; });
  std::vector<char> bytes(1 << 16);
  EXPECT_TRUE(eventually([&] {
    clock.advance(std::chrono::milliseconds(1));
    try_to_send(0, std::string(60'000, 'x'));
    try_to_send(2, "hello");
    peer.recv(bytes.data(), bytes.size());
    return newcomer.wait_for(seconds(0)) == std::future_status::ready;
  }));
  EXPECT_TRUE(newcomer.get());
}

// One of three hosts hangs, though its system still lets connections in. Meanwhile both others
// restart at once, and later one of them alone. In the end, the host that hung is gone, and another
// one restarts.
TEST_F(PartialFailure, OfTwoHostsBringsTheirPlayersToTheThird) {
  StandInBackend hangs, restarts;
  const FixedResolver names({{"data.test", {backend_.ip(), hangs.ip(), restarts.ip()}}});
  HandMovedClock clock;
  start_many_connections();
  ASSERT_TRUE(all_come_to({&backend_, &hangs, &restarts}, clock));

  KytSdkProxyAddresses::instance().note_silence(hangs.ip());
  hangs.close_connections();
  for (auto* host : {&backend_, &restarts}) host->stop();
  go_on_trying(clock, seconds(5));
  for (auto* host : {&backend_, &restarts}) host->start();
  ASSERT_TRUE(all_come_to({&backend_, &restarts}, clock));
  EXPECT_EQ(hangs.wait_for_connections(0), 0u);
  clock.advance(seconds(45));
  restarts.stop();
  ASSERT_TRUE(all_come_to({&backend_, &hangs}, clock));
  EXPECT_EQ(hangs.wait_for_connections(0), 0u);

  hangs.stop();
  restarts.start();
  backend_.stop();
  EXPECT_TRUE(all_come_to({&restarts}, clock));
}

// The first host is back when the second one goes.
TEST_F(PartialFailure, OfTwoHostsThatAreRebootedInTurnBringsTheirPlayersToTheFirst) {
  StandInBackend first, second;
  const FixedResolver names({{"data.test", {first.ip(), second.ip()}}});
  HandMovedClock clock;
  start_many_connections();
  ASSERT_TRUE(all_come_to({&first, &second}, clock));
  KytSdkProxyAddresses::instance().note_silence(first.ip());
  first.close_connections();
  ASSERT_TRUE(all_come_to({&second}, clock));
  second.stop();
  EXPECT_TRUE(all_come_to({&first}, clock));
}

// The network was away, so all hosts were silent. Now it is back, but only one host serves.
TEST_F(PartialFailure, OfAllHostsEndsWithTheFirstThatIsBack) {
  StandInBackend more[2];
  const FixedResolver names({{"data.test", {backend_.ip(), more[0].ip(), more[1].ip()}}});
  HandMovedClock clock;
  start_many_connections();
  ASSERT_TRUE(all_come_to({&backend_, &more[0], &more[1]}, clock));
  for (auto* host : {&more[0], &more[1], &backend_}) host->stop();
  go_on_trying(clock, seconds(10));
  for (auto* host : {&more[0], &more[1], &backend_})
    KytSdkProxyAddresses::instance().note_silence(host->ip());
  backend_.start();
  const QOL_Time_Value back = clock.uptime();
  ASSERT_TRUE(all_come_to({&backend_}, clock));
  EXPECT_LE(clock.uptime() - back, QOL_Time_Value(5));
}

// This happens with each release of the backend. If one host ended up with all connections, it
// would carry the whole load, and its next failure would hit all players.
TEST_F(PartialFailure, OfEachHostInTurnLeavesTheConnectionsSpread) {
  StandInBackend more[3];
  const std::vector<StandInBackend*> hosts = {&backend_, &more[0], &more[1], &more[2]};
  const FixedResolver names(
      {{"data.test", {backend_.ip(), more[0].ip(), more[1].ip(), more[2].ip()}}});
  HandMovedClock clock;
  start_many_connections();
  ASSERT_TRUE(all_come_to(hosts, clock));
  for (auto* host : hosts) {
    host->stop();
    ASSERT_TRUE(all_come_to(hosts, clock));
    clock.advance(seconds(9));
    host->start();
  }
  // By chance, the fullest host has about 19 of the 40 connections.
  for (auto* host : hosts) EXPECT_LE(host->wait_for_connections(0), 32u);
}

// Otherwise the frames of all players would wait behind those of the slow connection.
TEST_F(PartialFailure, OfAConnectionThatIsSlowCostsItsOwnFrames) {
  LoopbackListener slow(9000);
  HandMovedClock clock;
  start_beside(slow.address().ip_text(), clock);
  LoopbackSocket peer = slow.accept();
  const std::string packet(60'000, 'x');
  std::vector<char> a_part(packet.size() / 4);
  size_t left = 0;
  for (const uint32_t command : {kChannelData, kBusinessData}) {
    const uint64_t lost = counted(KytSdkStatId::kFramesLost, command);
    ASSERT_TRUE(eventually([&] {
      try_to_send(0, packet, command);
      peer.recv(a_part.data(), a_part.size());
      return counted(KytSdkStatId::kFramesLost, command) > lost;
    })) << command;
    ASSERT_EQ(try_to_send(1, "1", kDeleteUser), 0);
    EXPECT_EQ(received(kDeleteUser, ++left).size(), left);
  }
}

// The data proxy is slow. Its frames must leave some of the buffers to the business proxy, which
// gets the texts.
TEST_F(PartialFailure, OfTheDataProxyLeavesTextsAlone) {
  LoopbackListener slow(9000);
  StandInBackend business;
  const FixedResolver names(
      {{"data.test", {slow.address().ip_text()}}, {"busi.test", {business.ip()}}});
  connections_ = 1;
  start("busi.test");
  std::jthread proxy([&](std::stop_token stop) {
    LoopbackSocket peer = slow.accept();
    std::vector<char> buffer(1 << 16);
    while (!stop.stop_requested()) {
      peer.recv(buffer.data(), buffer.size());
      std::this_thread::sleep_for(std::chrono::milliseconds(5));
    }
  });
  std::atomic<int> refused{0};
  std::jthread players([&](std::stop_token stop) {
    const std::string packet(300, 'x');
    while (!stop.stop_requested()) refused += try_to_send(1, packet) == kSendPipeFull;
  });
  ASSERT_TRUE(eventually([&] { return refused > 0; }));

  const FrameHeading text{
      .command = commands::kTextRequest, .receiver = {2014, 0}, .proxy = {kBusiProxy, 0}};
  for (size_t i = 1; i <= 20; ++i) {
    ASSERT_EQ(KytSdkIOHelper::send_data(text, "hello", 5), 0);
    ASSERT_EQ(business.wait_for_messages(i).size(), i);
  }
}

}  // namespace
}  // namespace kyt_sdk_impl
