#include "commlib/comm/server/config_client/config_download.h"
#include "commlib/comm/server/testing/config_client_test.h"
#include "testing/files/zip_writer.h"
#include "testing/process/allocations.h"

namespace {

using Names = std::vector<std::string>;
using namespace std::string_literals;

class ClientTask : public ConfigClientTest {
 protected:
  void SetUp() override {
    put_file("a.txt", "a");
    put_file("b.txt", "b");
    ASSERT_EQ(start_from_master(), 0);
    ASSERT_EQ(client_.start_task(), 0);
    ASSERT_TRUE(eventually([&] { return client_.next_pass_time().has_value(); }));
  }

  void run_passes(int count) {
    while (count-- > 0) ASSERT_TRUE(run_client_pass(clock_));
  }

  Names collect() {
    Names names;
    if (client_.is_config_updated()) client_.export_config_update_list(&names);
    client_.clear_config_updated();
    return names;
  }

  Names reported_after_pass() {
    run_passes(1);
    return collect();
  }

  int seconds_to_next_pass() { return (*client_.next_pass_time() - clock_.uptime()).seconds(); }
};

TEST_F(ClientTask, FetchesWhatHasChangedAndWaitsUntilThatIsCollected) {
  EXPECT_GE(seconds_to_next_pass(), 31);
  EXPECT_LE(seconds_to_next_pass(), 60);
  run_passes(1);
  EXPECT_EQ(seconds_to_next_pass(), 30);
  EXPECT_EQ(collect(), Names{});

  slave_.put_file("b.txt", "changed");
  slave_.put_file("c.txt", "new");
  run_passes(3);
  EXPECT_EQ(slave_.count(Server::kHeartbeat), 2u);
  EXPECT_EQ(collect(), (Names{"b.txt", "c.txt"}));
  EXPECT_EQ(files_in("cfg")["c.txt"], "new");
  run_passes(1);
  EXPECT_EQ(slave_.count(Server::kHeartbeat), 3u);
  EXPECT_EQ(collect(), Names{});
}

TEST_F(ClientTask, AFileThatFailsIsReportedAndTriedAgain) {
  for (const char* name : {"a.txt", "b.txt", "../out"}) slave_.put_file(name, "changed");
  slave_.spoil_record<CfgSvrGetConfigFileRsp>(
      Server::kFile, [](auto& reply) { reply.result_ = reply.cfg_base_info_.cfg_name_[0] == 'a'; });
  run_passes(1);
  EXPECT_EQ(collect(), (Names{"a.txt", "b.txt"})) << "but no name that leads out of cfg/";
  slave_.spoil(Server::kFile, nullptr);
  run_passes(1);
  EXPECT_EQ(collect(), Names{"a.txt"});
  EXPECT_EQ(files_in("cfg")["a.txt"], "changed");
}

TEST_F(ClientTask, ABadArchiveIsFetchedAndReportedOnce) {
  const std::string with_bad_name = zip({{"inner.txt", "1"}, {"../out", "evil"}});
  for (const std::string& archive : {with_bad_name, with_bad_name.substr(0, 60), "<html>"s, ""s}) {
    slave_.put_file("all.zip", archive);
    const size_t before = slave_.count(Server::kFile);
    EXPECT_EQ(reported_after_pass(), Names{"all.zip"});
    EXPECT_EQ(reported_after_pass(), Names{});
    EXPECT_EQ(slave_.count(Server::kFile), before + 1);
  }
}

TEST_F(ClientTask, AnArchiveWithSomethingInItsWayComesAgainWhenThatIsGoneOrAfterTenMinutes) {
  write_files("cfg", {{"maps", "a file"}});
  slave_.put_file("all.zip", zip({{"words.txt", "words"}, {"maps/a.txt", "a"}}));
  const size_t before = slave_.count(Server::kFile);
  EXPECT_EQ(reported_after_pass(), Names{"all.zip"});
  EXPECT_EQ(reported_after_pass(), Names{});
  EXPECT_EQ(slave_.count(Server::kFile), before + 1);
  EXPECT_EQ(files_in("cfg")["words.txt"], "words");
  run_passes(20);
  EXPECT_EQ(collect(), Names{"all.zip"});
  EXPECT_EQ(slave_.count(Server::kFile), before + 2);

  std::filesystem::remove("cfg/maps");
  EXPECT_EQ(reported_after_pass(), Names{"all.zip"});
  EXPECT_EQ(files_in("cfg")["maps/a.txt"], "a");
  EXPECT_EQ(reported_after_pass(), Names{});
}

TEST_F(ClientTask, AnEmptyFileIsFetchedAndReportedOnce) {
  const Names names = {"a.txt", "new.txt"};
  for (const std::string& name : names) slave_.put_file(name, "");
  EXPECT_EQ(reported_after_pass(), names);
  EXPECT_EQ(reported_after_pass(), Names{});
  for (const std::string& name : names) EXPECT_EQ(std::filesystem::file_size("cfg/" + name), 0u);
}

TEST_F(ClientTask, AFileThatIsDeletedComesAgain) {
  std::filesystem::remove("cfg/a.txt");
  EXPECT_EQ(reported_after_pass(), Names{"a.txt"});
  EXPECT_EQ(files_in("cfg")["a.txt"], "a");
  EXPECT_EQ(reported_after_pass(), Names{});
}

// If this server has reloaded between the two changes, it has the other version. It would keep that
// version if the file were not reported.
TEST_F(ClientTask, AFileThatAnotherServerHasReplacedAndPutBackIsReported) {
  for (const char* content : {"newer", "a"})
    EXPECT_EQ(cfgsvr::write_local_file_with_lock("a.txt", content), 0);
  EXPECT_EQ(reported_after_pass(), Names{"a.txt"});
  EXPECT_EQ(reported_after_pass(), Names{});
}

TEST_F(ClientTask, WhatServersWriteThemselvesIsFetchedOnlyWhenItIsMissing) {
  const Names names = {"cfgsdk_config.xml", "svcid.xml"};
  for (const std::string& name : names) put_file(name, files_in("cfg")[name]);
  EXPECT_EQ(reported_after_pass(), names);
  client_.update_svcid_config_file({5, 11}, {{"10.0.0.2", 80}, 3});
  EXPECT_EQ(reported_after_pass(), Names{});
  std::filesystem::remove("cfg/svcid.xml");
  EXPECT_EQ(reported_after_pass(), Names{"svcid.xml"});
}

TEST_F(ClientTask, AFileThatIsTooLargeIsAskedForOnce) {
  slave_.spoil_record<CfgSvrGetConfigFileRsp>(
      Server::kFile, [](auto& reply) { reply.cfg_len_ = cfgsvr::kLargestFile + 1; });
  slave_.put_file("a.txt", "large");
  const size_t before = slave_.count(Server::kFile);
  EXPECT_EQ(reported_after_pass(), Names{"a.txt"});
  EXPECT_EQ(reported_after_pass(), Names{});
  EXPECT_EQ(slave_.count(Server::kFile), before + 1);
  EXPECT_EQ(files_in("cfg")["a.txt"], "a");

  slave_.spoil(Server::kFile, nullptr);
  slave_.put_file("a.txt", "smaller");
  EXPECT_EQ(reported_after_pass(), Names{"a.txt"});
  EXPECT_EQ(files_in("cfg")["a.txt"], "smaller");
}

TEST_F(ClientTask, ALostServerIsNotAskedForTheOtherFiles) {
  for (const char* name : {"a.txt", "b.txt", "c.txt"}) slave_.put_file(name, "changed");
  slave_.spoil(Server::kFile, [](auto& reply) { reply.command = 1; });  // which ends the connection
  const size_t before = slave_.count(Server::kFile);
  run_passes(1);
  EXPECT_EQ(slave_.count(Server::kFile), before + 1);
  slave_.spoil(Server::kFile, nullptr);
  collect();
  run_passes(1);
  EXPECT_EQ(files_in("cfg")["c.txt"], "changed");
}

TEST_F(ClientTask, WhatCameBeforeMemoryRanOutIsReported) {
  static int failing;  // which allocation of the next pass fails
  static std::atomic<bool> was_short;
  QOL_LIB::set_log_sink(
      [](int, const char* format, va_list) {
        if (strstr(format, "heartbeat to")) fail_allocation(std::exchange(failing, 0));
        if (strstr(format, "pass failed")) was_short = true;
      },
      QOL_LIB::kLogInfo);
  int next = 0;
  do {
    was_short = false;
    failing = ++next;
    for (const char* name : {"a.txt", "b.txt"}) slave_.put_file(name, std::to_string(next));
    std::set<std::string> reported;
    for (int pass = 0; pass < 2; ++pass)
      std::ranges::copy(reported_after_pass(), std::inserter(reported, reported.end()));
    EXPECT_EQ(reported.size(), 2u) << next;
  } while (was_short);
}

TEST_F(ClientTask, ClearsAwayWhatAKilledServerHadBegunToWrite) {
  write_files("cfg", {{".unfinished-killed", "half"}, {".unfinished-living", "half"}});
  std::filesystem::last_write_time("cfg/.unfinished-killed",
                                   std::chrono::file_clock::now() - std::chrono::hours(2));
  run_passes(1);
  EXPECT_FALSE(files_in("cfg").contains(".unfinished-killed"));
  EXPECT_TRUE(files_in("cfg").contains(".unfinished-living"));
}

TEST_F(ClientTask, KeepsTheDeploymentCurrent) {
  slave_.spoil_record<CfgSvrGetSvcIdRsp>(Server::kId, [](auto& reply) { reply.game_id_ = 200; });
  slave_.spoil_record<CfgSvrGetDeployInfoRsp>(Server::kDeployments,
                                              [](auto& reply) { reply.deploy_info_num_ = 1; });
  run_passes(1);
  EXPECT_EQ(client_.get_game_id(), 200u);
  EXPECT_EQ(client_.get_world_list(), std::vector<uint16_t>{3});
  edit_config<cfgsdk_config>("cfg/cfgsdk_config.xml",
                             [](auto& noted) { EXPECT_EQ(+noted.game_id_, 200u); });
}

TEST_F(ClientTask, AfterFiveFailuresItAsksForAnotherSlave) {
  Server next;
  next.put_file("a.txt", "from the next");
  master_.assign(next, 18);
  run_passes(1);
  slave_.kill();
  for (int pass = 0; pass < 7 && master_.count(Server::kSlave) == 0; ++pass) run_passes(1);
  EXPECT_GE(logged("will continue reconnect, ret=5092"), 4u)
      << "the first of the five failures may be that of a heartbeat";
  EXPECT_EQ(client_.get_slave().text(), "2|18|" + next.ip() + "|9000");
  EXPECT_EQ(collect(), Names{"a.txt"});
}

TEST_F(ClientTask, EveryThirtiethPassAsksForTheSlaveAnyway) {
  run_passes(29);
  EXPECT_EQ(master_.count(Server::kSlave), 0u);
  run_passes(1);
  EXPECT_EQ(master_.count(Server::kSlave), 1u);
  EXPECT_EQ(slave_.count(Server::kHeartbeat), 30u);
  EXPECT_EQ(logged("reconnect"), 0u);
}

TEST_F(ClientTask, WhileNoMasterNamesASlaveItStaysWithItsOwn) {
  master_.spoil(Server::kSlave, [](auto& reply) { reply.body.clear(); });  // which reads as zeros
  run_passes(30);
  master_.kill();
  run_passes(30);
  EXPECT_EQ(logged("failed, found no cfgsvr ip available"), 2u);
  EXPECT_EQ(slave_.count(Server::kHeartbeat), 60u);
}

TEST_F(ClientTask, EndsWhileTheSlaveIsSilent) {
  slave_.spoil(Server::kHeartbeat, [](auto& reply) { reply.command = 0; });
  clock_.advance(std::chrono::seconds(60));
  client_.wake_task();
  ASSERT_TRUE(eventually([&] { return slave_.count(Server::kHeartbeat) == 1; }));
  client_.stop_task();  // the clock stands still, so no time-out ends the wait
  EXPECT_EQ(client_.thread_id(), 0u);
}

}  // namespace
