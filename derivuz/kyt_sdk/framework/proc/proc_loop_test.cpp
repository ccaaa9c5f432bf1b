/*
 * Drives single passes of the proc loop on a clock that moves only by hand, and checks what a pass
 * does to the plugins, the send pipe, the statistics and the log. The fixture starts the library
 * without a link and runs one pass with all periodic work due. A test then moves the clock, puts
 * messages into the receive pipe or sets a flag, runs a pass and compares the recorded calls. The
 * settings, the statistics and the pipes belong to the process, so the fixture resets them, and
 * tests that depend on the history of passes run in a fresh process.
 */
#include "derivuz/kyt_sdk/framework/proc/proc_loop.h"

#include <gtest/gtest.h>

#include <filesystem>
#include <functional>
#include <thread>

#include "commlib/qollib/thread/locks/file_lock.h"
#include "derivuz/kyt_sdk/base/sdk_state.h"
#include "derivuz/kyt_sdk/base/settings/config_folder.h"
#include "derivuz/kyt_sdk/base/settings/configuration.h"
#include "derivuz/kyt_sdk/base/statistics/reporter.h"
#include "derivuz/kyt_sdk/framework/plugin/client_sending.h"
#include "derivuz/kyt_sdk/framework/testing/recording_plugin.h"
#include "derivuz/kyt_sdk/framework/update/configuration_thread.h"
#include "derivuz/kyt_sdk/link/address/environment.h"
#include "derivuz/kyt_sdk/link/pipe/pipes.h"
#include "derivuz/kyt_sdk/link/testing/receive_message.h"
#include "derivuz/kyt_sdk/link/testing/sent_messages.h"
#include "derivuz/kyt_sdk/protocol/commands.h"
#include "testing/files/temp_root.h"
#include "testing/hand_moved_clock.h"
#include "testing/log_lines.h"
#include "testing/modules/module_files.h"
#include "testing/process/allocations.h"
#include "testing/process/fresh_process.h"

namespace kyt_sdk_impl {
namespace {

using std::chrono::milliseconds;
using std::chrono::seconds;

// The loop of a library that runs without a link: what is sent stays in the send pipe.
class ProcLoop : public testing::Test {
 protected:
  // What the setup itself causes is thrown away at the end: plugin calls, sent messages and
  // statistics. A test thus sees only what its own passes do. The clock stands where the last pass
  // saw it, so nothing periodic is due until a test moves it.
  ProcLoop() {
    KytSdkBusMgr::instance().init();
    KytSdkFramework::set_init_succ(true);
    KytSdkPluginMgr::instance().activate_plugin(5, nullptr, nullptr);
    clock_.advance(seconds(3600));  // so that all periodic work is due, and done in this pass
    pass();
    plugin_.calls();
    sent();
    KytSdkReporter::instance().take_values();
  }
  // Puts the process-wide state back, which outlives the fixture. The members are destroyed after
  // this body, so the clock, the folder and the plugin still exist while the pipes are closed.
  ~ProcLoop() override {
    KytSdkFramework::set_init_succ(false);
    set_config(default_config());
    KytSdkBusMgr::instance().fini();
  }

  // Starts from the defaults each time, so a second call drops what the first one changed.
  static void configure(const std::function<void(BaseConfig&)>& change) {
    auto settings = default_config();
    change(settings->base_config_);
    set_config(settings);
  }

  // The result is 0 even if the library doesn't run, if the call comes from within a pass, or if a
  // plugin throws. Tests must therefore look at the calls to see whether a pass did its work.
  static void pass() { EXPECT_EQ(KytSdkFramework::proc_with_lock(), 0); }

  static uint64_t counted(KytSdkStatId id) { return KytSdkReporter::instance().value(id, 0); }

  // Returns how many punishments a pass takes out of the pipe if the game needs so long for each.
  size_t taken_by_a_pass(std::chrono::microseconds callback) {
    // This plugin lives only for one call, since its callback refers to the local count. The
    // callback moves the clock itself: to the loop, a pass with 100 frames of 1 ms each has lasted
    // 100 ms.
    RecordingPlugin game(KytSdkPluginId::kUserControl);
    KytSdkPluginMgr::instance().activate_plugin(2, nullptr, nullptr);
    size_t taken = 0;
    game.on_frame = [&](const ServerMsgFrame&) {
      ++taken;
      clock_.advance(callback);
    };
    pass();
    return taken;
  }

  // The commands in the send pipe, with their proxies.
  static std::vector<std::pair<uint32_t, uint16_t>> sent() {
    // Taking the messages empties the pipe, so a call returns just what was sent since the one
    // before.
    std::vector<std::pair<uint32_t, uint16_t>> commands;
    for (const auto& message : take_sent_messages())
      commands.emplace_back(message.command, message.proxy.type);
    return commands;
  }

  TempRoot root_;
  HandMovedClock clock_;
  RecordingPlugin plugin_{KytSdkPluginId::kPbc};
};

using Sent = std::vector<std::pair<uint32_t, uint16_t>>;

TEST_F(ProcLoop, DoesNothingWhileTheLibraryDoesNotRun) {
  KytSdkFramework::set_init_succ(false);
  const LogLines log;
  pass();
  EXPECT_EQ(plugin_.calls(), Calls{});
  EXPECT_EQ(log.lines(), Calls{"3 [kyt_sdk_impl::KytSdkFramework::proc] kyt_sdk never init succ"});
}

TEST_F(ProcLoop, NoticesHowTheGameDrivesIt) {
  struct Case {
    const char* behaviour;
    std::function<void()> before;
    uint64_t clock_went_back, called_rarely;
  };
  // The order matters: a case measures its pause from the pass of the case before it. After the
  // clock was set back, the next pause must count from the new time, or the clock would seem to go
  // back again. The last case changes the settings, which would hide long pauses from any case
  // behind it.
  const Case kCases[] = {
      {"half a second between passes is fine", [&] { clock_.advance(milliseconds(500)); }, 0, 0},
      {"more than that is too long", [&] { clock_.advance(milliseconds(501)); }, 0, 1},
      {"the clock is set back", [&] { clock_.set_wall(seconds(1000)); }, 1, 0},
      {"the clock goes on from there", [&] { clock_.advance(milliseconds(1)); }, 0, 0},
      {"the largest setting allows any pause",
       [&] {
         configure([](BaseConfig& base) { base.proc_call_min_interval_ = UINT64_MAX; });
         clock_.advance(seconds(3600));
       },
       0, 0},
  };
  for (const Case& c : kCases) {
    SCOPED_TRACE(c.behaviour);
    KytSdkReporter::instance().take_values();
    c.before();
    pass();
    EXPECT_EQ(counted(KytSdkStatId::kClockWentBack), c.clock_went_back);
    EXPECT_EQ(counted(KytSdkStatId::kProcCalledRarely), c.called_rarely);
  }
}

// The hour added to the wall clock must not count as time in which the budget grew. The pass ends
// after 2000 callbacks of 1 ms, just as it does in
// TakesTurnsBetweenTheBackendAndTheLibrarysOwnPackets, where nobody sets the clock.
TEST_F(ProcLoop, TakesNoMoreOfABurstWhenTheClockIsSetForward) {
  in_fresh_process([this] {  // since the passes of other tests would change the budget
    for (int i = 0; i < 3000; ++i) receive_message(commands::kPunishClient, "x");
    clock_.set_wall(seconds(clock_.wall().seconds() + 3600));
    EXPECT_EQ(taken_by_a_pass(milliseconds(1)), 2000u);
  });
}

// From the sixth minute on, this budget would let a thousand frames a second through. The others
// would wait until the pipe is full, and then be lost. One client can have the backend send more.
TEST_F(ProcLoop, ExceedsItsBudgetForAFifthOfTheTime) {
  using std::chrono::microseconds;
  // The budget is a fifth of the time since the last pass, within limits. After 33,330 us it is
  // 6,666 us, enough for 1111 callbacks of 6 us. After 400 ms a fifth would be 80 ms, but the cap
  // of 20 ms allows 4000 callbacks of 5 us. The floor of 1 ms allows 200 of them. On the library's
  // own thread, half of 5 ms allows 500. In the first case the time is long used up, and the
  // hundred frames are what a pass may take anyway.
  const struct {
    const char* behaviour;
    microseconds since_last_pass, callback;
    size_t taken;
    bool own_thread = false;
  } kCases[] = {
      {"the budget protects a slow game", milliseconds(1), milliseconds(1), 100},
      {"at least a millisecond", milliseconds(1), microseconds(5), 200},
      {"30 passes a second", microseconds(33'330), microseconds(6), 1111},
      {"at most 20 milliseconds", milliseconds(400), microseconds(5), 4000},
      {"half of the time on the library's own thread", milliseconds(5), microseconds(5), 500, true},
  };
  in_fresh_process([&] {
    // These passes cover 300 seconds, so the cases below lie behind the first five minutes.
    for (int i = 0; i < 3000; ++i) {  // ten passes a second, so each may take a hundred frames
      clock_.advance(milliseconds(100));
      pass();
    }
    for (const auto& c : kCases) {
      // Nothing here takes this mark back, so the case that needs it must stay the last one.
      if (c.own_thread) KytSdkFramework::mark_own_thread();
      // This pass sets the point from which since_last_pass is measured.
      pass();
      clock_.advance(c.since_last_pass);
      for (int i = 0; i < 5000; ++i) receive_message(commands::kPunishClient, "x");
      EXPECT_EQ(taken_by_a_pass(c.callback), c.taken) << c.behaviour;
      // With callbacks that take no time the budget can't run out, so one pass empties the pipe
      // for the next case.
      EXPECT_EQ(taken_by_a_pass(microseconds(0)), 5000 - c.taken) << "the rest";
    }
  });
}

TEST_F(ProcLoop, LosesOnlyTheFrameWhoseCallbackThrows) {
  RecordingPlugin game(KytSdkPluginId::kUserControl);
  KytSdkPluginMgr::instance().activate_plugin(2, nullptr, nullptr);
  game.on_frame = [](const ServerMsgFrame& message) {
    // An empty body makes the callback throw, so the second and the fourth frame are lost, and the
    // third must still arrive.
    if (message.frame->appdata().empty()) throw std::exception();
  };
  // Drops what the activation has recorded.
  game.calls();
  for (const char* body : {"one", "", "two", ""}) receive_message(commands::kPunishClient, body);
  pass();
  const std::string frame = "server " + std::to_string(commands::kPunishClient);
  EXPECT_EQ(game.calls(), (Calls{frame + " one", frame + " two"}));
}

TEST_F(ProcLoop, TakesTurnsBetweenTheBackendAndTheLibrarysOwnPackets) {
  in_fresh_process([this] {
    // Static, since the callbacks below capture nothing and could not reach a local variable.
    static int told = 0;
    KytSdkCommSvc::set_client_callback([](ClientData*) { return ++told, 0; }, false);
    const auto tell = [] { KytSdkCommSvc::send_data_to_client_directly(0, {}, "x", 1); };
    for (int i = 0; i < 3000; ++i) {
      receive_message(commands::kPunishClient, "x");
      tell();
    }
    // Only the backend's frames move the clock here. As many of the library's own packets are
    // delivered as frames are taken, 2000 of each, so neither queue holds up the other.
    EXPECT_EQ(taken_by_a_pass(milliseconds(1)), 2000u);
    EXPECT_EQ(told, 2000);
    EXPECT_EQ(taken_by_a_pass(std::chrono::microseconds(0)), 1000u);
    EXPECT_EQ(told, 3000);

    // A callback releases the library.
    KytSdkCommSvc::set_client_callback(
        [](ClientData*) { return KytSdkFramework::set_init_succ(false), ++told, 0; }, false);
    tell();
    tell();
    receive_message(commands::kPunishClient, "x");
    // The first packet's callback switches the library off. The pass must stop right there: the
    // second packet and the frame stay undelivered, and the count rises by one only.
    EXPECT_EQ(taken_by_a_pass(milliseconds(1)), 0u);
    EXPECT_EQ(told, 3001);
  });
}

TEST_F(ProcLoop, SendsKeepAlivesToTheProxiesThatNeedThem) {
  pass();
  EXPECT_EQ(sent(), Sent{}) << "none by default";
  configure([](BaseConfig& base) { base.if_busi_proxy_keepalive = 1; });
  const Sent to_busi_proxy = {{4350002, 20040}};
  struct Case {
    seconds after;
    Sent sent;
  };
  // The time counts from the case before. By default a keep-alive is due after 60 seconds: 59 are
  // too few, and one more makes it due again.
  for (const Case& c :
       {Case{seconds(60), to_busi_proxy}, Case{seconds(59), {}}, Case{seconds(1), to_busi_proxy}}) {
    clock_.advance(c.after);
    pass();
    EXPECT_EQ(sent(), c.sent);
  }
  configure([](BaseConfig& base) {
    base.if_data_proxy_keepalive = base.if_busi_proxy_keepalive = 1;
    base.send_keepalive_pkg_interval_ = 5;
  });
  clock_.advance(seconds(5));
  pass();
  EXPECT_EQ(sent(), (Sent{{4350001, 20039}, {4350002, 20040}}));

  // The data proxy gets nothing here, as its switch is back at the default.
  configure([](BaseConfig& base) {
    base.if_busi_proxy_keepalive = 1;
    base.send_keepalive_pkg_interval_ = 0;
  });
  clock_.advance(seconds(1));
  // The clock stands still during these ten passes. An interval of 0 must not make all of them
  // send.
  for (int passes = 0; passes < 10; ++passes) pass();
  EXPECT_EQ(sent(), to_busi_proxy) << "once a second, and not in each pass";
}

TEST_F(ProcLoop, ReloadsReplacedFilesOnceASecond) {
  // The files were last looked at in the fixture's pass, at this same time, so the first pass
  // leaves the flag alone. A second later the plugin hears of the new files before its periodic
  // work, and the pass after that finds nothing to do.
  KytSdkCfgTask::instance().set_file_update_flags();
  pass();
  EXPECT_EQ(plugin_.calls(), Calls{});
  clock_.advance(seconds(1));
  pass();
  pass();
  EXPECT_EQ(plugin_.calls(), (Calls{"update_conf", "proc"}));
  EXPECT_FALSE(KytSdkCfgTask::instance().get_file_update_flag());
}

TEST_F(ProcLoop, PutsAReloadOffWhileAnotherProcessReplacesFiles) {
  // This lock stands for the other process. While it is held, a pass must go on with its other
  // work instead of waiting.
  QOL_File_Lock unpacking;
  ASSERT_EQ(unpacking.open(KytSdkFileUtility::get_file_full_name(".cfg.lock"), O_CREAT, 0600), 0);
  unpacking.lock_write();
  KytSdkCfgTask::instance().set_file_update_flags();
  clock_.advance(seconds(1));
  pass();
  EXPECT_EQ(plugin_.calls(), Calls{"proc"});

  // The flag isn't set again: the pass that found the lock taken must have left it set.
  unpacking.unlock();
  clock_.advance(seconds(1));
  pass();
  EXPECT_EQ(plugin_.calls(), (Calls{"update_conf", "proc"}));
}

TEST_F(ProcLoop, ReloadsAgainForFilesThatCameDuringAReload) {
  auto& files = KytSdkCfgTask::instance();
  // Sets the flag in the middle of a reload. It must be cleared before the files are read: if that
  // happened afterwards, this second update would be wiped out with the first.
  plugin_.on_update_conf = [&] { files.set_file_update_flags(); };
  files.set_file_update_flags();
  clock_.advance(seconds(1));
  pass();
  // Otherwise the second reload would set the flag once more, and the last check would fail.
  plugin_.on_update_conf = nullptr;
  clock_.advance(seconds(1));
  pass();
  EXPECT_EQ(plugin_.calls(), (Calls{"update_conf", "proc", "update_conf", "proc"}));
  EXPECT_FALSE(files.get_file_update_flag());
}

TEST_F(ProcLoop, LosesNoNewSettingsToALackOfMemory) {
  bool was_short = true;
  // Round n lets the n-th allocation of a pass fail, until a pass needs fewer than n. The number
  // is also the timeout in the file, so a value left over from an earlier round can't pass for the
  // new one.
  for (uint32_t n = 1; was_short; ++n) {
    put_in_folder(
        {{"kyt_sdk_conf.xml", "<Config><curl_config_><request_timeout_>" + std::to_string(n) +
                                  "</request_timeout_></curl_config_></Config>"}});
    KytSdkCfgTask::instance().set_file_update_flags();
    clock_.advance(seconds(1));
    // Armed only now, so that the failure hits the pass and not the preparation.
    fail_allocation(n);
    pass();
    was_short = fail_allocation(0) == 0;  // it returns 0 if an allocation has failed

    // Nobody sets the flag again, so the pass that ran short must have kept the update pending.
    clock_.advance(seconds(1));
    pass();
    ASSERT_EQ(KytSdkFramework::get_http_request_timeout(), n)
        << "allocation " << n << " had failed";
  }
}

TEST_F(ProcLoop, LosesNoHotUpdateToALackOfMemory) {
  in_fresh_process([this] {  // since this changes the process's working folder and domains
    std::filesystem::current_path(root_.path());
    bool was_short = true;
    for (uint32_t n = 1; was_short; ++n) {
      // With at least 24 characters the name exceeds the inline buffer of the common std::string
      // implementations. Copies of it then need an allocation, which can fail too.
      const std::string domain = "proxy-with-a-long-name-" + std::to_string(n);
      write_files(root_.path(),
                  {{"next", "<LocalConfig><is_open_hot_update_>1</is_open_hot_update_><game_id_>" +
                                std::to_string(n) +
                                "</game_id_><auth_token_>our token</auth_token_>"
                                "<data_proxy_domain_>" +
                                domain + "</data_proxy_domain_></LocalConfig>"}});
      // The rename puts the finished file in place in one step, so a pass never reads half of it.
      std::filesystem::rename("next", "kyt_sdk_local_conf.xml");
      clock_.advance(seconds(60));
      fail_allocation(static_cast<int>(n));
      pass();
      was_short = fail_allocation(0) == 0;

      // The file hasn't changed since the failed pass, which therefore must not have noted it as
      // loaded.
      clock_.advance(seconds(60));
      pass();
      ASSERT_EQ(KytSdkFramework::get_game_id(), n) << "allocation " << n << " had failed";
      ASSERT_EQ(KytSdkEnvironmentControler::instance().get_proxy_domain(kDataProxy), domain);
      ASSERT_TRUE(KytSdkFramework::get_need_reconnect_by_hot_update());
      // Cleared by hand, so that the next round can't succeed on the flag of this one.
      KytSdkFramework::set_need_reconnect_by_hot_update(false);
    }
  });
}

TEST_F(ProcLoop, RunsNoPassWithinAPass) {
  // The inner pass must return at once. If it waited for the pass around it, the thread would wait
  // for itself forever.
  plugin_.on_proc = [] { pass(); };
  clock_.advance(milliseconds(10));
  pass();
  EXPECT_EQ(plugin_.calls(), Calls{"proc"});
}

TEST_F(ProcLoop, GoesOnAfterAPassThatFailed) {
  plugin_.on_proc = [] { throw std::bad_alloc(); };
  clock_.advance(milliseconds(10));
  const LogLines log(QOL_LIB::kLogError);
  pass();
  EXPECT_EQ(log.lines(), Calls{"4 [kyt_sdk_impl::KytSdkPluginMgr::proc] failed: std::bad_alloc"});
  plugin_.on_proc = nullptr;
  clock_.advance(milliseconds(10));
  pass();
  // The first of these is the call that threw: it is recorded although it failed.
  EXPECT_EQ(plugin_.calls(), (Calls{"proc", "proc"}));
}

TEST_F(ProcLoop, KeepsThePlayersApartWhenTwoThreadsDriveIt) {
  constexpr int kFrames = 4000;
  configure([](BaseConfig& base) { base.proc_call_min_interval_ = UINT32_MAX; });
  RecordingPlugin plugin(KytSdkPluginId::kUserControl);
  KytSdkPluginMgr::instance().activate_plugin(2, nullptr, nullptr);
  std::atomic<int> frames{0};
  std::atomic<int> mixed{0};
  // The handler has one buffer and one account record for all frames. If two passes overlapped, a
  // body would meet the account of another player. The yield() invites the other thread in at just
  // this point.
  plugin.on_frame = [&](const ServerMsgFrame& message) {
    const auto body = message.frame->appdata();
    std::this_thread::yield();
    if (std::string(body.begin(), body.end()) != message.account->account_id_.account_) ++mixed;
    ++frames;
  };
  for (int i = 0; i < kFrames; ++i) {
    const std::string player = "player " + std::to_string(i);
    receive_message(commands::kPunishClient, player, player);
  }
  const LogLines log(QOL_LIB::kLogError);
  // Both threads go on until all frames have arrived, so a lost frame would keep the test from
  // ending.
  const auto drive = [&] {
    while (frames < kFrames) pass();
  };
  std::thread other(drive);
  drive();
  other.join();
  EXPECT_EQ(frames, kFrames);
  EXPECT_EQ(mixed, 0);
  // The threads must have met at least once, or the test would have shown nothing.
  ASSERT_FALSE(log.lines().empty());
  EXPECT_NE(log.lines()[0].find("multi-thread call on_server_msg"), std::string::npos);
}

}  // namespace
}  // namespace kyt_sdk_impl
