#include "derivuz/kyt_sdk/framework/life/life.h"

#include <fcntl.h>
#include <gtest/gtest.h>
#include <sys/stat.h>
#include <unistd.h>

#include <atomic>
#include <chrono>
#include <functional>
#include <future>
#include <string>
#include <thread>
#include <vector>

#include "derivuz/kyt_sdk/base/result_code.h"
#include "derivuz/kyt_sdk/base/sdk_state.h"
#include "derivuz/kyt_sdk/base/statistics/reporter.h"
#include "derivuz/kyt_sdk/framework/messages/own_messages.h"
#include "derivuz/kyt_sdk/framework/testing/machine.h"
#include "derivuz/kyt_sdk/framework/testing/recording_plugin.h"
#include "derivuz/kyt_sdk/link/backend_sending.h"
#include "derivuz/kyt_sdk/link/connection/connection_table.h"
#include "derivuz/kyt_sdk/protocol/commands.h"
#include "testing/backend/file_announcer.h"
#include "testing/eventually.h"
#include "testing/files/folder_files.h"
#include "testing/hand_moved_clock.h"
#include "testing/process/child_process.h"
#include "testing/process/fresh_process.h"

namespace kyt_sdk_impl {
namespace {

using std::chrono::milliseconds;
using std::chrono::steady_clock;

TEST(Life, CarriesMessagesBothWays) {
  in_fresh_process([] {
    Machine machine;
    RecordingPlugin plugin(KytSdkPluginId::kUserControl);
    plugin.on_frame = [](const ServerMsgFrame& message) {
      KytSdkCommSvc::send_pkg_to_backend(commands::kPunishResult, message.account, "done", 4,
                                         {5500, 0}, {kDataProxy, 0});
    };
    // The backend punishes a player as soon as it knows the game.
    machine.backend.answer(commands::kTokenReport, [](const WireMessage& asked) {
      WireMessage punishment = asked.reply(commands::kPunishClient, "kick");
      punishment.player = WirePlayer{.account = "abc"};
      return punishment.encode();
    });
    EXPECT_EQ(Machine::init(), 0);
    const PluginInitData plugins[] = {{2, nullptr, nullptr}};
    EXPECT_EQ(sdk.init_plugins(plugins, 1), 0);
    Calls calls;
    EXPECT_TRUE(eventually([&] {
      Machine::pass();
      for (const std::string& call : plugin.calls())
        if (call != "proc") calls.push_back(call);
      return calls.size() == 2;
    }));
    EXPECT_EQ(calls, (Calls{"init", "server 300003 kick"}));

    const auto messages = machine.backend.wait_for_messages(2);
    EXPECT_EQ(messages.at(0).command, commands::kTokenReport);
    EXPECT_EQ(messages.at(1).body, "done");
    EXPECT_EQ(messages.at(1).player.value().account, "abc");
    sdk.fini(0);
    EXPECT_EQ(machine.backend.faults(), std::vector<std::string>{});
  });
}

TEST(Life, MovesToAnotherBackendWhenTheOperatorSaysSo) {
  in_fresh_process([] {
    Machine machine;
    StandInBackend other;
    const FixedResolver names(
        {{"data.test", {machine.backend.ip()}}, {"other.test", {other.ip()}}});
    HandMovedClock clock;
    EXPECT_EQ(Machine::init(), 0);
    EXPECT_EQ(machine.backend.wait_for_messages(1).size(), 1u);
    Machine::pass();

    const char* kHotUpdate = "<is_open_hot_update_>1</is_open_hot_update_>";
    machine.write_file("kyt_sdk_local_conf.xml", local_config("20002", "other.test", kHotUpdate));
    clock.advance(std::chrono::seconds(59));
    Machine::pass();
    EXPECT_EQ(KytSdkFramework::get_game_id(), 20001u);
    clock.advance(std::chrono::seconds(1));
    Machine::pass();
    EXPECT_EQ(KytSdkFramework::get_game_id(), 20002u);
    Machine::pass();
    EXPECT_EQ(KytSdkReporter::instance().value(KytSdkStatId::kProcCalls, 20001), 4u)
        << "they are counted under the game id in the frames' heads, which stays";
    EXPECT_TRUE(eventually([&] {
      clock.advance(std::chrono::seconds(5));  // other threads look the proxy up and connect
      return other.wait_for_connections(0) > 0;
    }));
    sdk.fini(0);
  });
}

TEST(Link, SendsTokenAndVersionAgainWhenItLostThem) {
  in_fresh_process([] {
    Machine machine;
    HttpServer web;
    const FileAnnouncer no_files(machine.backend, web);  // answers the configuration thread at once
    HandMovedClock clock;
    EXPECT_EQ(Machine::init(true), 0);
    EXPECT_TRUE(eventually([&] { return machine.received(commands::kTokenReport) == 1; }));
    const auto counted = [](KytSdkStatId id, uint32_t sub_id) {
      return KytSdkReporter::instance().value(id, 20001, sub_id);
    };
    machine.backend.stop();
    EXPECT_TRUE(eventually([&] { return counted(KytSdkStatId::kLinksClosedByPeer, 20039) > 0; }));

    KytSdkFramework::send_auth_token("games-token");
    clock.advance(std::chrono::seconds(5));  // the version is reported for the first time
    EXPECT_TRUE(eventually([&] {
      clock.advance(milliseconds(100));  // frames are lost when they have waited for a minute
      return counted(KytSdkStatId::kFramesLost, commands::kTokenReport) > 0 &&
             counted(KytSdkStatId::kFramesLost, commands::kVersionReport) > 0;
    }));
    machine.backend.start();
    // The clock moves on by less than a day. After a day, the version would be reported anyway.
    EXPECT_TRUE(eventually([&] {
      clock.advance(milliseconds(100));
      return machine.received(commands::kTokenReport) > 1 &&
             machine.received(commands::kVersionReport) == 1;
    }));
    sdk.fini(0);
  });
}

// The host's system takes both messages, but nobody reads them, and they are gone when the host
// restarts.
TEST(Link, SendsTokenAndVersionAgainAfterAHostThatHung) {
  in_fresh_process([] {
    Machine machine;
    machine.backend.stop_reading(true);
    HandMovedClock clock;
    EXPECT_EQ(Machine::init(true), 0);
    clock.advance(std::chrono::seconds(5));  // the version is reported for the first time
    for (const uint32_t command : {commands::kTokenReport, commands::kVersionReport}) {
      EXPECT_TRUE(eventually([&] {
        return KytSdkReporter::instance().value(KytSdkStatId::kFramesWritten, 20001, command) == 1;
      }));
    }
    machine.backend.stop();
    machine.backend.stop_reading(false);
    const QOL_Time_Value gone = clock.uptime();
    EXPECT_TRUE(eventually([&] {
      clock.advance(milliseconds(100));
      return clock.uptime() - gone > QOL_Time_Value(40);
    }));
    machine.backend.start();
    EXPECT_TRUE(eventually([&] {
      clock.advance(milliseconds(100));
      return machine.received(commands::kTokenReport) > 0 &&
             machine.received(commands::kVersionReport) > 0;
    }));
    EXPECT_EQ(machine.received(commands::kTokenReport), 1u) << "though it was gone for a while";
    sdk.fini(0);
  });
}

TEST(Release, WorksFromEverywhere) {
  struct Case {
    const char* behaviour;
    bool own_thread;                 // the library drives the proc loop
    std::function<void()> callback;  // what the game does in a callback
    std::function<void()> game;      // what it does after that
  };
  std::thread other;
  const auto release = [] { EXPECT_EQ(sdk.fini(0), 0); };
  const auto nothing = [] {};
  const Case kCases[] = {
      {"from the game's thread", false, nothing, release},
      {"from the game's thread, while the library has its own", true, nothing, release},
      {"from a callback", false, release, nothing},
      {"from a callback on the library's thread", true, release, nothing},
      {"from a callback that another release waits for", true,
       [&] {
         other = std::thread(release);
         std::this_thread::sleep_for(milliseconds(50));
         release();
       },
       [&] { other.join(); }},
      {"from a callback that starts the library anew", true,
       [&] {
         release();
         EXPECT_EQ(Machine::init(true), kNeverInitialised);
         release();
       },
       nothing},
      {"only by the call at the end of this test", true, nothing, nothing},
  };
  for (const Case& c : kCases) {
    SCOPED_TRACE(c.behaviour);
    in_fresh_process([&c] {
      const Machine machine;
      static auto& plugin = *new RecordingPlugin(KytSdkPluginId::kPbc);  // never destroyed
      std::atomic<bool> begun{false}, done{false};
      plugin.on_proc = [&] {
        if (begun.exchange(true)) return;
        c.callback();
        done = true;
      };
      EXPECT_EQ(Machine::init(c.own_thread), 0);
      const PluginInitData plugins[] = {{5, nullptr, nullptr}};
      EXPECT_EQ(sdk.init_plugins(plugins, 1), 0);
      EXPECT_TRUE(eventually([&] {
        if (!c.own_thread) Machine::pass();
        return done.load();
      }));
      const auto start = steady_clock::now();
      c.game();
      sdk.fini(-1);  // mostly a repeated release, which does no harm; the argument has no effect
      EXPECT_LT(steady_clock::now() - start, allowed(std::chrono::seconds(1)));
    });
  }
}

// The backend reads nothing for a while, as if a distant line had lost packets. Returns whether the
// last messages come all the same, and the release takes no longer than it may.
bool last_messages_come_while_the_disk_hangs() {
  constexpr size_t kMessages = 14;  // more than the sockets' buffers hold
  Machine machine;
  HttpServer web;
  FileAnnouncer files(machine.backend, web);
  files.announce("words", "new");
  HandMovedClock clock;
  EXPECT_EQ(Machine::init(true), 0);
  const char* const disk = "TEMP/kytsdk_cfg/words";
  EXPECT_EQ(mkfifo(disk, 0600), 0);
  clock.advance(std::chrono::seconds(5));
  // This succeeds once the configuration thread waits to read the file.
  EXPECT_TRUE(eventually([&] { return open(disk, O_WRONLY | O_NONBLOCK) >= 0; }));

  machine.backend.stop_reading(true);
  const std::string much(60'000, 'x');
  for (size_t i = 0; i < kMessages; ++i)
    KytSdkCommSvc::send_pkg_to_backend(7, nullptr, much.data(), 60'000, {5500, 0}, {kDataProxy, 0});
  const auto start = steady_clock::now();
  auto line = std::async(std::launch::async, [&] {
    std::this_thread::sleep_for(milliseconds(550));
    machine.backend.stop_reading(false);
  });
  sdk.fini(0);
  const bool in_time = steady_clock::now() - start < allowed(std::chrono::seconds(1));
  line.get();
  return !testing::Test::HasFailure() && in_time &&
         KytSdkEventHandlerMgr::instance().bytes_under_way() == 0 &&
         eventually([&] { return machine.received(7) == kMessages; });
}

TEST(Release, GivesTheLastMessagesMostOfItsSecondWhileTheDiskHangs) {
  in_fresh_process([] {
    // On a busy machine, the messages may need more time than is left to them. So try again.
    EXPECT_TRUE(eventually([] {
      return ChildProcess([] {
               return last_messages_come_while_the_disk_hangs() ? 0 : 1;
             }).wait() == 0;
    }));
  });
}

TEST(Release, WaitsForACallbackThatHasReleasedTheLibraryBefore) {
  for (const bool own_thread : {false, true}) {
    in_fresh_process([own_thread] {
      const Machine machine;
      static auto& plugin = *new RecordingPlugin(KytSdkPluginId::kPbc);
      std::atomic<bool> callback_is_over{false};
      std::future<bool> second;
      plugin.on_proc = [&] {
        sdk.fini(0);
        second = std::async(std::launch::async, [&] {
          sdk.fini(0);
          return callback_is_over.load();
        });
        second.wait_for(milliseconds(50));  // time enough to return too early
        callback_is_over = true;
      };
      EXPECT_EQ(Machine::init(own_thread), 0);
      const PluginInitData plugins[] = {{5, nullptr, nullptr}};
      EXPECT_EQ(sdk.init_plugins(plugins, 1), 0);
      EXPECT_TRUE(eventually([&] {
        if (!own_thread) Machine::pass();
        return callback_is_over.load();
      }));
      EXPECT_TRUE(second.get());
    });
  }
}

TEST(Release, HoldsUpNoStartWhileItWaitsForACallback) {
  in_fresh_process([] {
    const Machine machine;
    static auto& plugin = *new RecordingPlugin(KytSdkPluginId::kPbc);
    std::atomic<bool> in_callback{false}, may_return{false};
    plugin.on_proc = [&] {
      in_callback = true;
      may_return.wait(false);
    };
    EXPECT_EQ(Machine::init(true), 0);
    const PluginInitData plugins[] = {{5, nullptr, nullptr}};
    EXPECT_EQ(sdk.init_plugins(plugins, 1), 0);
    EXPECT_TRUE(eventually([&] { return in_callback.load(); }));

    const auto release = std::async(std::launch::async, [] { sdk.fini(0); });
    // In the first moment of the release, a start still returns 0.
    const auto start = std::async(std::launch::async, [] {
      EXPECT_TRUE(eventually([] { return Machine::init() == kNeverInitialised; }));
    });
    EXPECT_EQ(start.wait_for(kTestPatience), std::future_status::ready);
    may_return = true;
    may_return.notify_all();
  });
}

TEST(Release, EndsAllWhileTheGameGoesOnCalling) {
  in_fresh_process([] {
    const Machine machine;
    static auto& plugin = *new RecordingPlugin(KytSdkPluginId::kPbc);
    EXPECT_EQ(Machine::init(true), 0);
    const PluginInitData plugins[] = {{5, nullptr, nullptr}};
    EXPECT_EQ(sdk.init_plugins(plugins, 1), 0);
    std::atomic<bool> go_on{true};
    std::vector<std::thread> game;
    for (int i = 0; i < 4; ++i) {
      game.emplace_back([&] {
        char text[] = "hello";
        const PluginClientMsg message = {5, text};
        while (go_on) {
          sdk.on_client_msg(&message);
          Machine::pass();
        }
      });
    }
    std::this_thread::sleep_for(milliseconds(20));
    const auto start = steady_clock::now();
    sdk.fini(0);
    EXPECT_LT(steady_clock::now() - start, allowed(std::chrono::seconds(1)));
    plugin.calls();
    std::this_thread::sleep_for(milliseconds(20));
    for (const std::string& call : plugin.calls()) EXPECT_NE(call, "proc") << "after the release";
    go_on = false;
    for (std::thread& thread : game) thread.join();

    EXPECT_EQ(Machine::init(), kNeverInitialised);
    EXPECT_EQ(sdk.init_plugins(plugins, 1), kNeverInitialised);
    EXPECT_NE(content_of("C:\\TEMP\\kyt_sdk_init.log").find("\"init_ret\":50431223"),
              std::string::npos);
    sdk.fini(0);
  });
}

TEST(Release, EndsAStartThatStillWaits) {
  in_fresh_process([] {
    const Machine machine;
    static const HandMovedClock clock;  // stands still, so the start's eight seconds never end
    static std::atomic<bool> asked{false};
    const FixedResolver silent({}, [] {
      asked = true;
      for (;;) pause();  // the look-up never ends
    });
    std::thread game([] { Machine::init(); });
    EXPECT_TRUE(eventually([] { return asked.load(); }));
    auto released = std::async(std::launch::async, [] { return sdk.fini(0); });
    // Without _exit(), a release that hangs would hold up the destructor of `released`.
    if (released.wait_for(kTestPatience) != std::future_status::ready) _exit(1);
    game.join();
  });
}

TEST(PluginCalls, FailWithoutTheLibraryOrThePlugin) {
  in_fresh_process([] {
    const Machine machine;
    RecordingPlugin first(KytSdkPluginId::kChannel);
    RecordingPlugin second(KytSdkPluginId::kProtoProc);
    const PluginInitData plugins[] = {{1, nullptr, nullptr}, {3, nullptr, nullptr}};
    char text[] = "hello";
    const PluginClientMsg to_first = {1, text}, to_second = {3, text};
    EXPECT_EQ(sdk.init_plugins(plugins, 2), kNeverInitialised);
    EXPECT_EQ(sdk.on_client_msg(&to_first), 0);

    EXPECT_EQ(Machine::init(), 0);
    EXPECT_EQ(sdk.init_plugins(nullptr, 2), kInvalidInitArgument);
    EXPECT_EQ(sdk.init_plugins(plugins, 0), kInvalidInitArgument);
    second.result = 7;
    EXPECT_EQ(sdk.init_plugins(plugins, 2), kPluginInitFailed);
    EXPECT_EQ(sdk.on_client_msg(&to_first), 0);
    EXPECT_EQ(sdk.on_client_msg(&to_second), kPluginNotActive);
    first.result = 7;
    EXPECT_EQ(sdk.on_client_msg(&to_first), kPluginClientMsgFailed);
    sdk.fini(0);
  });
}

}  // namespace
}  // namespace kyt_sdk_impl
