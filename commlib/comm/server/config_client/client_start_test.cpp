#include "commlib/comm/server/testing/config_client_test.h"
#include "commlib/qollib/os/address/host_address.h"
#include "testing/files/zip_writer.h"
#include "testing/network/fixed_resolver.h"

namespace {

using ClientStart = ConfigClientTest;

TEST_F(ClientStart, LearnsWhoItIsFromTheMasterAndFetchesItsFilesFromTheSlave) {
  put_file("a.txt", "a");
  put_file("b.txt", "b");
  ASSERT_EQ(start("-t 20039 -i 65538 -a " + master_.ip()), 0);
  EXPECT_EQ(+master_.request<CfgSvrGetSvcInfoNoGameReq>(Server::kInfo, 0)->svc_index_, 2);

  EXPECT_EQ(client_.get_self_svcid(), kOwn);
  EXPECT_EQ(client_.get_game_id(), 100u);
  EXPECT_EQ(client_.get_idc_no(), 9u);
  EXPECT_EQ(client_.get_world(), 3);
  EXPECT_EQ(client_.get_world_list(), (std::vector<uint16_t>{3, 4}));
  EXPECT_EQ(client_.get_self_ip_info().address, QOL_Sockaddr_In("10.0.0.1", 7));
  EXPECT_EQ(files_in("cfg")["b.txt"], "b");
  EXPECT_EQ(master_.count(Server::kFile), 0u);

  // What the client has written into cfg/ is enough for a start without configuration servers.
  CfgSvrSdk next;
  folder_.set_command_line("-t 20039");
  ASSERT_EQ(next.init(true), 0);
  EXPECT_EQ(next.get_world_list(), client_.get_world_list());
  cfgsvr::ServiceAddress place;
  EXPECT_EQ(next.get_ip_info(kOwn, &place), 0);
  EXPECT_EQ(place.address, QOL_Sockaddr_In("10.0.0.1", 7));
}

TEST_F(ClientStart, ByGameItListensOnItsOwnHost) {
  ASSERT_EQ(start("-t 20039 -i 65538 -D -g 100 -a " + master_.ip()), 0);
  const auto request = master_.request<CfgSvrGetSvcInfoReq>(Server::kInfoByGame, 0);
  EXPECT_EQ(+request->svc_index_, 65538u);
  EXPECT_EQ(+request->game_id_, 100u);
  std::string own = "127.0.0.1";
  QOL_OS::get_local_ip(&own);
  EXPECT_EQ(client_.get_self_ip_info().address, QOL_Sockaddr_In(own.c_str(), 7));
}

TEST_F(ClientStart, TriesOneMasterAfterAnotherUntilItCanStart) {
  Server refusing, with_dead_slave, dead;
  refusing.spoil(Server::kInfo, [](auto& reply) { reply.body[0] = 1; });
  with_dead_slave.assign(dead);
  dead.kill();
  EXPECT_EQ(start("-t 20039 -a " + refusing.ip()), 5185);
  EXPECT_EQ(logged("init with cfgsvr"), 1 + cfgsvr::builtin_addresses().size());

  write_files(folder_.top(),
              {{"bin/cfgsvr_iplist.sh", "nonsense\n" + dead.ip() + "\n" + with_dead_slave.ip() +
                                            "\n" + master_.ip() + "\n" + refusing.ip()}});
  EXPECT_EQ(start("-t 20039 -p"), 0);
  EXPECT_EQ(client_.get_slave().ip, slave_.ip());
  EXPECT_EQ(refusing.count(Server::kInfo), 1u);
}

TEST_F(ClientStart, TheNextMasterNeedNotHaveTheFilesOfOneThatFailed) {
  Server failing;
  failing.put_file("old.txt", "old");
  failing.spoil_record<CfgSvrGetConfigFileRsp>(Server::kFile,
                                               [](auto& reply) { reply.result_ = 1; });
  put_file("a.txt", "a");
  write_files(folder_.top(), {{"bin/cfgsvr_iplist.sh", failing.ip() + "\n" + master_.ip()}});
  EXPECT_EQ(start("-t 20039 -p"), 0);
  EXPECT_EQ(files_in("cfg")["a.txt"], "a");
}

// In a container, each start finds an empty folder and fetches the archive again. So a server that
// refused to start with a bad archive would never start.
TEST_F(ClientStart, ABadArchiveKeepsNoServerFromStarting) {
  put_file("all.zip", zip({{"a.txt", "a"}}).substr(0, 60));
  put_file("words.txt", "words");
  EXPECT_EQ(start_from_master(), 0);
  EXPECT_EQ(files_in("cfg")["words.txt"], "words");
  EXPECT_EQ(logged("uncompress file all.zip error, ret=5162"), 1u);
  EXPECT_EQ(files_in("log")["uncompress.txt"],
            "cfg/all.zip: NOT unpacked whole\n"
            "  failed  what can't be read: it is no archive, or damaged\n");
}

TEST_F(ClientStart, WhatIsInAnArchivesWayKeepsNoServerFromStarting) {
  const std::string long_name(252, 'x');  // too long for a backup, which is called NAME.bak
  write_files("cfg", {{"maps", "a file"}, {"words/a.txt", "in a folder"}, {long_name, "old"}});
  put_file("1.zip", zip({{"maps/a.txt", "a"}}));
  put_file("2.zip", zip({{"words", "words"}}));
  put_file("3.zip", zip({{long_name, "new"}}));
  EXPECT_EQ(start_from_master(), 0);
  EXPECT_EQ(logged("uncompress file"), 3u);

  std::filesystem::remove("cfg/maps");
  ASSERT_EQ(client_.start_task(), 0);
  EXPECT_TRUE(run_client_pass(clock_));
  EXPECT_EQ(files_in("cfg")["maps/a.txt"], "a") << "the archive comes again";
}

TEST_F(ClientStart, NoServerStartsWithHalfOfAnArchiveOnAFullDisk) {
  put_file("all.zip", zip({{"a.txt", "a"}, {"large.txt", std::string(200000, 'x')}}));
  {
    const FullDisk disk(100000);
    EXPECT_EQ(start_from_master(), 5185);
  }
  EXPECT_EQ(start_from_master(), 0);
}

TEST_F(ClientStart, WithoutAnAssignedSlaveItTakesTheNotedOneOrTheMaster) {
  Server lone;
  for (int run = 0; run < 2; ++run) {
    CfgSvrSdk client;
    folder_.set_command_line("-t 20039 -a " + lone.ip());
    ASSERT_EQ(client.init(true), 0) << "also when the last run has noted no slave";
    EXPECT_EQ(client.get_slave().text(), "1|1|" + lone.ip() + "|9000");
  }
  ASSERT_EQ(start_from_master(), 0);
  edit_config<cfgsdk_config>("cfg/cfgsdk_config.xml", [](auto& noted) {
    noted.game_id_ = noted.idc_no_ = noted.world_ = noted.deploy_info_num_ = 1;
  });
  ASSERT_EQ(start("-t 20039 -a " + lone.ip()), 0);
  EXPECT_EQ(client_.get_slave().ip, slave_.ip());
  EXPECT_EQ(client_.get_game_id(), 100u) << "what the master says, not an earlier run";
  EXPECT_EQ(client_.get_idc_no(), 9u);
  EXPECT_EQ(client_.get_world(), 3);
}

TEST_F(ClientStart, TakesTheMasterIfTheNotedSlaveFails) {
  ASSERT_EQ(start_from_master(), 0);
  Server lone;
  lone.put_file("a.txt", "a");
  for (const char* trouble : {"has no such file", "is gone"}) {
    CfgSvrSdk client;
    folder_.set_command_line("-t 20039 -a " + lone.ip());
    EXPECT_EQ(client.init(true), 0) << "the noted slave " << trouble;
    EXPECT_EQ(client.get_slave().text(), "1|1|" + lone.ip() + "|9000");
    EXPECT_EQ(files_in("cfg")["a.txt"], "a");
    slave_.kill();
  }
}

TEST_F(ClientStart, WithTheOptionYOrCTheMasterIsAlsoTheSlave) {
  const FixedResolver names({{"config.test", {master_.ip()}}});
  EXPECT_EQ(start("-t 20039 -y unknown.test -a " + master_.ip()), 5180);
  EXPECT_EQ(master_.count(Server::kInfo), 0u) << "the address of -a is not tried";

  EXPECT_EQ(start("-t 20039 -c -a " + master_.ip()), 0);
  EXPECT_EQ(client_.get_slave().text(), "1|0|" + master_.ip() + "|9000");
  EXPECT_EQ(start("-t 20039 -y config.test"), 0);
  EXPECT_EQ(client_.get_slave().text(), "1|0|" + master_.ip() + "|9000");
  EXPECT_EQ(master_.count(Server::kInfo), 1u + 2) << "with a domain, the server is asked twice";
}

TEST_F(ClientStart, WithADomainTheResultTellsWhyTheStartFailed) {
  Server dead, refusing, without_file;
  dead.kill();
  refusing.spoil(Server::kInfo, [](auto& reply) { reply.body[0] = 1; });
  without_file.put_file("a.txt", "a");
  without_file.spoil(Server::kFile, [](auto& reply) { reply.body[0] = 1; });
  const FixedResolver names({{"dead.test", {dead.ip()}},
                             {"refusing.test", {refusing.ip()}},
                             {"without-file.test", {without_file.ip()}}});
  const std::pair<const char*, int32_t> kCases[] = {{"unknown.test", 5180},
                                                    {"dead.test", 5184},
                                                    {"refusing.test", 5183},
                                                    {"without-file.test", 5162}};
  for (const auto& [domain, result] : kCases)
    EXPECT_EQ(start(std::string("-t 20039 -y ") + domain), result) << domain;
}

TEST_F(ClientStart, WithoutServersItNeedsATypeAndTheTable) {
  EXPECT_EQ(start("-p"), 5165);
  EXPECT_EQ(start("-t 20039"), 5157);
  EXPECT_EQ(start("-t 20039 -I 7"), 5157);
  EXPECT_EQ(logged("not specify listen port."), 1u);
  EXPECT_EQ(start("-t 7"), 0);
  EXPECT_EQ(start("-t 20039 -I 7 -P 9100"), 0);
  cfgsvr::ServiceAddress place;
  EXPECT_EQ(client_.get_ip_info(kOwn, &place), 0);
  EXPECT_EQ(place.address.port(), 9100);
  EXPECT_EQ(client_.start_task(), 0);
  EXPECT_EQ(client_.thread_id(), 0u);
}

TEST_F(ClientStart, OnlyAGivenIdGoesIntoTheBusConfiguration) {
  const std::string from_master = " -a " + master_.ip();
  const struct {
    std::string options;
    bool is_app;
    uint32_t id_in_file;
  } kCases[] = {
      {from_master, true, 1},
      {from_master + " -I 2", true, 1},
      {from_master + " -I 3", false, 3},
      {" -I 4", true, 4},
  };
  edit_config<brak_config>("cfg/braksvrd.xml",
                           [](auto& brak) { brak.self_cfg.self_svr_info.svr_id = 1; });
  for (const auto& c : kCases) {
    ASSERT_EQ(start("-t 20039 -P 9100" + c.options, c.is_app), 0);
    edit_config<brak_config>("cfg/braksvrd.xml", [&](brak_config& brak) {
      EXPECT_EQ(+brak.self_cfg.self_svr_info.svr_id, c.id_in_file) << c.options;
    });
  }
}

TEST_F(ClientStart, AStartByTheSlaveNeedsAMasterOnlyOnce) {
  slave_.put_file("a.txt", "a");
  folder_.set_command_line("-t 20039 -p");
  EXPECT_EQ(client_.init_by_slave_cfgsvr(), 5163);

  write_files(folder_.top(), {{"bin/cfgsvr_iplist.sh", master_.ip()}});
  ASSERT_EQ(client_.init_by_slave_cfgsvr(), 0);
  EXPECT_EQ(client_.get_self_svcid(), kOwn);
  EXPECT_EQ(client_.get_world_list(), (std::vector<uint16_t>{3, 4}));
  EXPECT_EQ(client_.get_self_ip_info().idc, 9u);
  EXPECT_EQ(files_in("cfg")["a.txt"], "a");

  master_.kill();
  slave_.put_file("a.txt", "new");
  EXPECT_EQ(CfgSvrSdk().init_by_slave_cfgsvr(), 0);
  EXPECT_EQ(files_in("cfg")["a.txt"], "new");
}

}  // namespace
