// Traffic between the senders' threads and a backend that behaves, or does not.
#include <gtest/gtest.h>

#include <chrono>
#include <functional>
#include <map>
#include <memory>
#include <set>
#include <string>
#include <thread>
#include <vector>

#include "commlib/qollib/select_reactor.h"
#include "derivuz/kyt_sdk/base/configuration.h"
#include "derivuz/kyt_sdk/base/reporter.h"
#include "derivuz/kyt_sdk/base/result_code.h"
#include "derivuz/kyt_sdk/base/sdk_state.h"
#include "derivuz/kyt_sdk/link/bus_mgr.h"
#include "derivuz/kyt_sdk/link/connection_table.h"
#include "derivuz/kyt_sdk/link/environment.h"
#include "derivuz/kyt_sdk/link/io_helper.h"
#include "derivuz/kyt_sdk/link/io_task.h"
#include "derivuz/kyt_sdk/link/proxy_addresses.h"
#include "testing/fixed_resolver.h"
#include "testing/stand_in_backend.h"

namespace kyt_sdk_impl {
namespace {

constexpr uint32_t kCommand = 313030;
constexpr uint32_t kReply = 300001;
constexpr int kConnections = 3;

// The link with three connections to a backend of its own.
class Traffic : public testing::Test {
 protected:
  void start() {
    const auto settings = std::make_shared<Config>();
    settings->construct();
    settings->connect_config_.data_proxy_link_cnt_ = kConnections;
    set_config(settings);
    const ProxyDomains domains{"data.test", "", nullptr, nullptr};
    KytSdkEnvironmentControler::instance().set_customized_domain_and_network(domains, 1);
    KytSdkProxyAddresses::instance().update_all_proxy_ip_info();
    if (!QOL_Reactor::instance()) QOL_Reactor::instance(new QOL_Select_Reactor);
    ASSERT_EQ(KytSdkBusMgr::instance().init(), 0);
    KytSdkFramework::set_need_reconnect_by_hot_update(true);  // another test's may still stand
    KytSdkEventHandlerMgr::instance().reconnect_if_need();
    ASSERT_EQ(KytSdkIOTask::instance().start_task(), 0);
  }

  ~Traffic() override {
    KytSdkIOTask::instance().finish();
    KytSdkBusMgr::instance().fini();
  }

  // Sends until the pipe takes it.
  static void send(uint32_t uin, const std::string& body) {
    const FrameHeading heading{
        .command = kCommand, .uin = uin, .receiver = {5500, 0}, .proxy = {kDataProxy, 0}};
    while (KytSdkIOHelper::send_data(heading, body.data(), body.size()) == kSendPipeFull)
      std::this_thread::yield();
  }

  // The body of the next frame from the backend, or nothing after ten seconds.
  std::string receive() {
    const auto deadline = std::chrono::steady_clock::now() + std::chrono::seconds(10);
    while (std::chrono::steady_clock::now() < deadline) {
      AccountRecord account;
      int32_t result = 0;
      const Comm_App_Frame* const frame = KytSdkIOHelper::get_recv_appframe(
          buffer_.data(), static_cast<uint32_t>(buffer_.size()), &account, &result);
      if (frame) return {frame->appdata().begin(), frame->appdata().end()};
      std::this_thread::yield();
    }
    return {};
  }

  static bool until(const std::function<bool()>& condition) {
    const auto deadline = std::chrono::steady_clock::now() + std::chrono::seconds(10);
    while (!condition()) {
      if (std::chrono::steady_clock::now() > deadline) return false;
      std::this_thread::sleep_for(std::chrono::milliseconds(1));
    }
    return true;
  }

  static bool all_connected() {
    return !KytSdkEventHandlerMgr::instance().is_some_handler_status_invalid(kDataProxy);
  }

  // The number of the connection on which the backend gets a player's next frame.
  int connection_of(uint32_t uin) {
    send(uin, "where?");
    return backend_.wait_for_messages(++messages_).back().connection;
  }

  static uint64_t counted(KytSdkStatId id, uint32_t sub_id = 0) {
    return KytSdkReporter::instance().value(id, 0, sub_id);
  }

  StandInBackend backend_;
  const FixedResolver names_{{{"data.test", {backend_.ip()}}}};
  size_t messages_ = 0;  // that connection_of() sent
  std::vector<uint8_t> buffer_ = std::vector<uint8_t>(65536);
};

TEST_F(Traffic, OfEachPlayerArrivesWholeOnceAndInOrder) {
  constexpr int kThreads = 8, kPlayers = 5, kFrames = 2000;
  backend_.answer(
      kCommand, [](const WireMessage& asked) { return asked.reply(kReply, asked.body).encode(); });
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
  for (int i = 0; i < kThreads * kFrames && !replies.contains(""); ++i) ++replies[receive()];
  for (auto& sender : senders) sender.join();

  const auto messages = backend_.wait_for_messages(kThreads * kFrames);
  ASSERT_EQ(messages.size(), size_t{kThreads * kFrames});
  std::map<uint32_t, int> next;             // by player
  std::map<uint32_t, std::set<int>> taken;  // connections, by what the uin picks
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

TEST_F(Traffic, ResumesByItself) {
  const std::string frame = WireMessage{.command = kReply, .body = "late"}.encode();
  const struct {
    const char* behaviour;
    std::function<void()> trouble;
  } kCases[] = {
      {"refuses at the start", [&] { backend_.start(); }},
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
  backend_.answer(
      kCommand, [](const WireMessage& asked) { return asked.reply(kReply, asked.body).encode(); });
  backend_.stop();
  start();
  for (const auto& [behaviour, trouble] : kCases) {
    trouble();
    // Frames that were on their way are lost; those after them come through.
    std::string reply;
    EXPECT_TRUE(until([&] {
      send(1, behaviour);
      AccountRecord account;
      int32_t result;
      const auto* got = KytSdkIOHelper::get_recv_appframe(buffer_.data(), 65536, &account, &result);
      if (got) reply.assign(got->appdata().begin(), got->appdata().end());
      return reply == behaviour;
    })) << behaviour;
  }
}

TEST_F(Traffic, CountsWhatIsLostWhileTheBackendIsGone) {
  start();
  ASSERT_TRUE(until(all_connected));
  const uint64_t closed = counted(KytSdkStatId::kLinksClosedByPeer, kDataProxy);
  const uint64_t lost = counted(KytSdkStatId::kFramesLost, kCommand);
  backend_.stop();
  ASSERT_TRUE(until([&] {
    return counted(KytSdkStatId::kLinksClosedByPeer, kDataProxy) == closed + kConnections;
  }));
  for (uint32_t i = 0; i < 100; ++i) send(i, "into the void");
  EXPECT_TRUE(until([&] { return counted(KytSdkStatId::kFramesLost, kCommand) == lost + 100; }));
  EXPECT_EQ(counted(KytSdkStatId::kFramesLostByTarget, kDataProxy), lost + 100);
}

TEST_F(Traffic, FromTheBackendMayComeInAnyPieces) {
  std::string frames;
  for (int i = 0; i < 100; ++i) {
    frames += WireMessage{.command = kReply, .body = std::to_string(i)}.encode();
  }
  backend_.answer(kCommand, [&](const WireMessage& asked) {
    const size_t half = frames.size() / 2 + 33;
    return asked.body == "first half" ? frames.substr(0, half) : frames.substr(half);
  });
  start();
  send(1, "first half");
  for (int i = 0; i < 50; ++i) ASSERT_EQ(receive(), std::to_string(i));
  send(1, "second half");
  for (int i = 50; i < 100; ++i) ASSERT_EQ(receive(), std::to_string(i));
}

// Puts a number into a frame as the wire has it.
std::string with(std::string frame, size_t offset, uint32_t number) {
  for (int i = 0; i < 4; ++i) frame[offset + i] = static_cast<char>(number >> (24 - 8 * i));
  return frame;
}

TEST_F(Traffic, WithHostileBytesEndsTheirConnectionAlone) {
  const std::string plain = WireMessage{.command = kReply, .body = "x"}.encode();
  const std::string extended = WireMessage{.extension = "", .command = kReply}.encode();
  const std::string named = WireMessage{.command = kReply, .player = WirePlayer{"abc"}}.encode();
  const size_t kAppLength = 50;
  std::string noise;
  for (int i = 0; i < 70'000; ++i) noise += static_cast<char>(i * i * 31 >> 7 | 0x80);

  const struct {
    const char* what;
    std::string bytes;
  } kCases[] = {
      {"a length of 0", with(plain, 0, 0)},
      {"a length of 99", with(plain, 0, 99)},
      {"a length of 65537", with(plain, 0, 65537)},
      {"the longest length", with(plain, 0, 0xFFFFFFFF)},
      {"an app frame shorter than its head", with(plain, kAppLength, 49)},
      {"an app frame past the end", with(plain, kAppLength, 52)},
      {"an extension past the end", with(extended, 50, 60'000)},
      {"the longest extension", with(extended, 50, 0xFFFFFFFF)},
      {"an account longer than the frame", with(named, named.size() - 4, 1000)},
      {"an account cut short", with(with(named, kAppLength, 60), 0, 110).substr(0, 110)},
      {"noise", noise},
  };
  start();
  for (const auto& [what, bytes] : kCases) {
    SCOPED_TRACE(what);
    ASSERT_TRUE(until(all_connected));
    const int before[] = {connection_of(3), connection_of(1), connection_of(2)};
    backend_.answer(kCommand + 1, [&](const WireMessage&) { return bytes; });
    const FrameHeading ask{
        .command = kCommand + 1, .uin = 1, .receiver = {5500, 0}, .proxy = {kDataProxy, 0}};
    ASSERT_EQ(KytSdkIOHelper::send_data(ask, "?", 1), 0);
    backend_.wait_for_messages(++messages_);
    ASSERT_TRUE(until([] { return !all_connected(); }));
    EXPECT_EQ(connection_of(3), before[0]);
    EXPECT_GT(connection_of(1), before[1]);
    EXPECT_EQ(connection_of(2), before[2]);
  }
}

}  // namespace
}  // namespace kyt_sdk_impl
