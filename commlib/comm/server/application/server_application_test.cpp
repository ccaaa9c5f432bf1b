/*
 * Runs whole servers inside the test process and checks their exit codes, hooks, logs, counters
 * and files. A test gives run() a lambda that takes the place of the server's loop, and optionally
 * a command line; the checks inside it see the server while it runs, and those after it see what
 * remains. The string `calls` records the hooks in their order. The hook named by `failing_` or
 * `server_->failing` returns 77, or runs out of memory if a "!" follows its name. Time passes only
 * as far as a test moves it by `clock_` or tick().
 */
#include "commlib/comm/server/application/server_application.h"

#include "commlib/comm/frame/frame_monitor.h"
#include "commlib/comm/server/testing/application_test.h"
#include "commlib/comm/server/testing/frames.h"
#include "commlib/comm/server/transport/bus_pipe.h"
#include "commlib/comm/server/transport/overload_protect.h"
#include "testing/files/zip_writer.h"

namespace {

using ServerApplication = ApplicationTest;

// The name is what follows the last slash or backslash, without ".exe" in upper or lower case. The
// name alone doesn't make a "brakmainsvr": with type 20005, the same program is an "appframework".
TEST_F(ServerApplication, IsKnownByItsProgramsName) {
  const struct {
    std::string program, type;
    const char* name;
    const char* kind;
    uint32_t bus_mode;  // 0: no bus
  } kCases[] = {
      {"/opt/gamesvr.exe", "20006", "gamesvr", "appframework", 1},
      {"C:\\mainsvr.EXE", "20006", "mainsvr", "brakmainsvr", 0},
      {"mainsvr", "20005", "mainsvr", "appframework", 1},
      {"DAZEVARsvr", "1", "DAZEVARsvr", "dazevar", 2},
      {"a.exe", "1", "a", "appframework", 1},
      {"/opt/gate", "1", "gate", "appframework", 1},
  };
  // Must come before the loop, since run() sets the instance.
  EXPECT_EQ(Comm_Svrd_Appliction::instance(), nullptr);
  for (const auto& c : kCases) {
    const auto look = [&] {
      EXPECT_EQ(Comm_Svrd_Appliction::instance(), &*server_);
      EXPECT_EQ(server_->get_app_name(), c.name);
      EXPECT_STREQ(server_->get_app_kind_name(), c.kind);
      EXPECT_EQ(server_->bus_pipe() ? server_->bus_pipe()->owner_value() : 0, c.bus_mode);
      // For example, type 20006 gives 2000601.
      EXPECT_EQ(server_->get_type_based_id(), std::stoul(c.type) * 100 + 1);
    };
    EXPECT_EQ(run(look, c.program + " -I 7 -P 9100 -t " + c.type), 0) << c.program;
  }
  // Nothing is left of this name once ".EXE" is cut off, so even a plain -x is refused.
  EXPECT_EQ(run(nullptr, "/opt/.EXE -x"), -1);
}

// The recorded calls show where each failure stops the server. A failed "load" keeps "init" from
// running, and a failed "init" ends the start without "exit". Once the loop has run, "exit"
// follows even if the loop returned 77.
TEST_F(ServerApplication, EndsWithTheResultOfTheStepThatFailed) {
  const std::pair<const char*, const char*> kCases[] = {
      {"load", "load"}, {"init", "load init"}, {"run", "load init run exit"}};
  for (const auto& [failing, calls] : kCases) {
    failing_ = failing;
    EXPECT_EQ(run(nullptr, "gamesvr -d -t 20039 -I 7 -P 9100"), 77);
    EXPECT_EQ(server_->calls, calls);
  }
  failing_ = "";
  edit([](framework_config& config) { config.timer_conf_.timer_prec_ms_ = 0; });
  EXPECT_EQ(run(nullptr), -1) << "it would never tick";
  // The timer's precision is still 0 here. Getting 5016 instead of -1 thus also shows that the bus
  // is opened before the timers are set up.
  edit_config<brak_config>("cfg/braksvrd.xml", [](auto& brak) { brak.comm_cfg.send_pipe_len = 1; });
  EXPECT_EQ(run(nullptr), 5016);
}

TEST_F(ServerApplication, OthersCanReadItsLogs) {
  // The mask belongs to the whole process, so the old one is kept and set again at the end. With
  // 022, a folder created for everybody gets 0755.
  const mode_t masked = umask(022);
  const auto mode = [](const char* folder) {
    return std::filesystem::status(folder).permissions();
  };
  constexpr std::filesystem::perms kForAll{0755}, kPrivate{0700};
  const auto loop = [&] {
    EXPECT_EQ(mode("log"), kForAll);
    // Somebody may delete the folder while the server runs. The next line logged, a second later,
    // must create it again with the same permissions.
    std::filesystem::remove_all("log");
    clock_.advance(std::chrono::seconds(1));
    QOL_LOG(QOL_LIB::kLogError, "the folder comes back");
    EXPECT_EQ(mode("log"), kForAll);
  };
  EXPECT_EQ(run(loop), 0);

  EXPECT_EQ(run(nullptr, "gamesvr -r new/game -x"), 0);
  // The folder of -r must be open to others as well, because nobody could reach the logs below a
  // private one. Only cfg/ stays private.
  EXPECT_EQ(mode("new/game"), kForAll) << "log/ will be there";
  EXPECT_EQ(mode("new/game/cfg"), kPrivate);
  umask(masked);
}

// After run() has returned, lines go to stderr, even those of the lowest levels. The line "hook
// load" is found although the configured level is kLogError, because it is logged before that
// level applies.
TEST_F(ServerApplication, LogsFromItsStartToTheEndOfMain) {
  testing::internal::CaptureStderr();
  EXPECT_EQ(run(nullptr), 0);
  QOL_LOG(QOL_LIB::kLogTrace, "main() ends");
  const std::string console = testing::internal::GetCapturedStderr();
  EXPECT_NE(console.find("main() ends"), console.npos) << console;
  EXPECT_TRUE(in_log("hook load")) << "the log of the start has all levels";
}

// An exception from a hook doesn't leave run(): it is logged and becomes -1. The last run shows
// that a failed start leaves nothing behind that would hinder another one in the same process.
TEST_F(ServerApplication, AStartWithoutMemoryIsTakenBack) {
  for (const char* failing : {"load!", "init!"}) {
    failing_ = failing;
    EXPECT_EQ(run(nullptr), -1) << failing;
    EXPECT_TRUE(in_log("[TAG:][framework] application: std::bad_alloc"));
  }
  failing_ = "";
  EXPECT_EQ(run(nullptr), 0);
}

TEST_F(ServerApplication, MergingKeepsValuesAndAddsDefaults) {
  write_files("cfg", {{"framework.xml",
                       "<framework_config><timer_conf_><timer_prec_ms_>20</timer_prec_ms_>"
                       "</timer_conf_></framework_config>"}});
  EXPECT_EQ(run(nullptr, "gamesvr -x"), 0);
  // With -x, the server neither loads, starts nor runs: this is the only hook called.
  EXPECT_EQ(server_->calls, "merge");
  const std::string merged = files_in("cfg")["framework.xml"];
  // The value 20 was in the file and stays. The other setting was absent, so its default of 30 is
  // added.
  EXPECT_NE(merged.find("<timer_prec_ms_> 20 "), merged.npos);
  EXPECT_NE(merged.find("<dump_period> 30 "), merged.npos);

  write_files("cfg", {{"framework.xml", "<broken"}});
  EXPECT_NE(run(nullptr, "gamesvr -x"), 0);
  // A file that can't be parsed must stay as it was. Writing the defaults over it would destroy
  // the operator's settings.
  EXPECT_EQ(files_in("cfg")["framework.xml"], "<broken");
}

TEST_F(ServerApplication, AReloadEndsAtItsFirstFailureAndCountsIt) {
  const auto reload = [&](const char* failing) {
    server_->calls = "";
    server_->failing = failing;
    server_->set_reload_pending(true);
    const int result = server_->reload_config({});
    // The flag is cleared by a failed reload too, so a loop that polls it doesn't repeat the
    // failure in every frame.
    EXPECT_FALSE(server_->is_reload_pending());
    return std::to_string(result) + " " + server_->calls;
  };
  const auto loop = [&] {
    EXPECT_EQ(reload(""), "0 load reload files");
    EXPECT_EQ(reload("load"), "77 load");
    EXPECT_EQ(reload("reload"), "77 load reload");
    EXPECT_EQ(reload("files"), "77 load reload files");
    // This case has no calls at all: the framework reads its own files before it asks the
    // application.
    write_files("cfg", {{"framework.xml", "<broken"}});
    EXPECT_EQ(reload(""), "5156 ");
  };
  EXPECT_EQ(run(loop), 0);
  // The three results of 77 came from the application's hooks, and the single 5156 from the
  // framework's own file. Each kind has its own counter.
  EXPECT_EQ(counted_.of(comm::kStatAppReloadFailed, 0, kUnclassified), 3u);
  EXPECT_EQ(counted_.of(comm::kStatFrameworkReloadFailed, 0, kUnclassified), 1u);
  EXPECT_TRUE(in_log("[TAG:][framework] reload_config error, ret=5156"));
}

TEST_F(ServerApplication, AReloadThatFailedIsTriedAgain) {
  const auto loop = [&] {
    server_->failing = "reload!";
    EXPECT_EQ(server_->reload_config({}), -1);
    // The retry is due after 30 seconds: nothing at 29, then the flag at 29 + 1. It is only a
    // flag, so the loop must still call reload_config() itself.
    tick(std::chrono::seconds(29));
    EXPECT_FALSE(server_->is_reload_pending());
    tick(std::chrono::seconds(1));
    EXPECT_TRUE(server_->is_reload_pending());
    server_->failing = "";
    EXPECT_EQ(server_->reload_config({}), 0);
    // A success must leave no retry behind, so twice the delay passes without the flag.
    tick(std::chrono::seconds(60));
    EXPECT_FALSE(server_->is_reload_pending());
  };
  EXPECT_EQ(run(loop), 0);
}

TEST_F(ServerApplication, AReloadAppliesTheNewSettings) {
  const auto loop = [&] {
    EXPECT_EQ(server_->get_log_level(), QOL_LIB::kLogError);
    edit([](framework_config& config) {
      strcpy(config.log_info_.log_level_, "info");
      config.log_info_.monitor_cmd_count_ = 1;
      config.log_info_.monitor_cmd_list_[0] = 500;
      config.overload_conf_.overload_num_thred_ = 1;
      config.monitor_info_.filter_statics_id_cnt_ = 1;
      config.monitor_info_.filter_statics_id_list_[0] = comm::kStatRequests;
    });
    ASSERT_EQ(server_->reload_config({}), 0);
    EXPECT_TRUE(in_log("reload framework config succ"));
    EXPECT_TRUE(FrameMonitor::installed()->is_monitor_cmd(500));
    // The limit is now one request. The first call returns false and lets its request pass; the
    // second returns true, which means refused.
    EXPECT_FALSE(Comm_OverLoad_ProTect::instance().stat_and_protect(1, 0, 0, 1));
    EXPECT_TRUE(Comm_OverLoad_ProTect::instance().stat_and_protect(1, 0, 0, 1));
    constexpr uint32_t kBothCommands = 100000;  // 1 and 0, as the statistics join them
    // The filter set above hides the counter of requests, although two were made. The refusal has
    // another id and is still counted.
    EXPECT_EQ(counted_.of(comm::kStatRequests, 0, kBothCommands), 0u);
    EXPECT_EQ(counted_.of(comm::kStatRequestsRefused, 0, kBothCommands), 1u);
  };
  EXPECT_EQ(run(loop), 0);
}

TEST_F(ServerApplication, FollowsItsConfigurationServers) {
  Files served = files_in("cfg");
  // The local files are gone, so whatever the server finds in cfg/ later has come from the
  // configuration servers.
  std::filesystem::remove_all("cfg");
  served["words.txt"] = patterned(150000);
  served["more.zip"] = zip({{"inner.txt", "unpacked"}});
  // The second slave gets the same files as the first. After the switch, only words.txt differs,
  // which is why just this name may be reported.
  StandInConfigServer next_slave;
  for (const auto& [name, content] : served) {
    put_file(name, content);
    next_slave.put_file(name, content);
  }

  // Runs passes of the client, and reloads after them as a server's loop would do. Returns the
  // names of the files for each reload.
  const auto reloads_in = [&](int passes) {
    std::vector<std::vector<std::string>> reloads;
    while (passes-- > 0) {
      EXPECT_TRUE(run_client_pass(clock_));
      tick();
      if (!server_->is_reload_pending()) continue;
      // The names are copied before the reload, since a successful reload empties the server's
      // list.
      reloads.push_back(server_->updated_config_files());
      EXPECT_EQ(server_->reload_config(reloads.back()), 0);
    }
    return reloads;
  };
  const std::vector<std::vector<std::string>> kOnce{{"words.txt"}};
  const auto loop = [&] {
    EXPECT_EQ(server_->get_own_service(), kOwn);
    EXPECT_TRUE(files_in("cfg")["words.txt"] == served["words.txt"]);
    EXPECT_EQ(files_in("cfg")["inner.txt"], "unpacked");
    // A pass that finds nothing new must not ask for a reload.
    EXPECT_TRUE(reloads_in(1).empty());

    slave_.put_file("words.txt", "changed");
    EXPECT_EQ(reloads_in(3), kOnce);
    EXPECT_EQ(files_in("cfg")["words.txt"], "changed");

    next_slave.put_file("words.txt", "from the next");
    master_.assign(next_slave, 18);
    slave_.kill();
    // Eight passes leave room for the five failures, the question to the master and the download
    // from the new slave.
    EXPECT_EQ(reloads_in(8), kOnce) << "after five failures, the master is asked for a slave";
    EXPECT_EQ(files_in("cfg")["words.txt"], "from the next");
  };
  EXPECT_EQ(run(loop, "gamesvr -t 20039 -a " + master_.ip()), 0);
  EXPECT_TRUE(server_->calls.ends_with("exit"));
}

TEST_F(ServerApplication, AFileWhoseReloadFailedIsNamedTogetherWithTheNext) {
  for (const auto& [name, content] : files_in("cfg")) put_file(name, content);
  int changes = 0;
  const auto names_after_change_of = [&](const std::string& name) {
    // The growing number makes every content new, so the client sees a change each time.
    put_file(name, std::to_string(++changes));
    EXPECT_TRUE(run_client_pass(clock_));
    tick();
    EXPECT_TRUE(server_->is_reload_pending());
    return server_->updated_config_files();
  };
  const auto loop = [&] {
    using Names = std::vector<std::string>;
    server_->failing = "files";
    EXPECT_EQ(names_after_change_of("one.txt"), Names{"one.txt"});
    // The argument is the server's own list. reload_config() must therefore not lose the names
    // when it changes that list.
    EXPECT_EQ(server_->reload_config(server_->updated_config_files()), 77);
    EXPECT_EQ(names_after_change_of("two.txt"), (Names{"one.txt", "two.txt"}));
    EXPECT_EQ(names_after_change_of("one.txt"), (Names{"one.txt", "two.txt"})) << "still waiting";
    server_->failing = "";
    EXPECT_EQ(server_->reload_config(server_->updated_config_files()), 0);
    EXPECT_EQ(names_after_change_of("three.txt"), Names{"three.txt"});
  };
  EXPECT_EQ(run(loop, "gamesvr -t 20039 -a " + master_.ip()), 0);
}

TEST_F(ServerApplication, AnArchiveThatFailsToUnpackIsCounted) {
  put_file("more.zip", "no archive");
  // A broken archive is counted, but doesn't keep the server from starting.
  EXPECT_EQ(run(nullptr, "gamesvr -t 20039 -a " + master_.ip()), 0);
  EXPECT_EQ(counted_.of(comm::kStatUnzipFailed, 100, kUnclassified), 1u);
}

TEST_F(ServerApplication, CountsCostsInFourBuckets) {
  // Each limit belongs to the upper bucket: 99 ms counts under 700, but 100 ms under 701. The case
  // of 1000 ms is a failure, so it counts under 703 with classify id 2.
  const std::pair<int, uint32_t> kCases[] = {{99, 0}, {100, 1}, {500, 2}, {1000, 3}};
  for (const auto& [cost, bucket] : kCases) {
    const QOL_Time_Value start(5), end = start + QOL_Time_Value(std::chrono::milliseconds(cost));
    Comm_Svrd_Appliction::record_cost_stat(700, start, end, /*success=*/bucket < 3);
    EXPECT_EQ(counted_.of(700 + bucket, 0, bucket < 3 ? 1 : 2), 1u) << cost;
  }
}

}  // namespace
