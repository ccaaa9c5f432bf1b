#include "commlib/comm/server/testing/config_client_test.h"

namespace {

class ClientPeers : public ConfigClientTest {
 protected:
  // Starts as the bus daemon, which connects to these by itself.
  void start_with_peers(const std::vector<std::pair<ServicesId, ServicesId>>& peers) {
    edit_config<framework_config>("cfg/framework.xml", [](auto&) {});
    edit_config<brak_config>("cfg/braksvrd.xml", [&](brak_config& brak) {
      AutoConnectCfg& list = brak.auto_connect_cfg;
      list.auto_connect_num = 0;
      for (const auto& [main, backup] : peers) {
        AutoConnectSvr& entry = list.auto_connect_svrs[list.auto_connect_num++];
        entry.main_svr = {{}, main.services_type_, main.services_id_, 0};
        entry.backup_svr = {{}, backup.services_type_, backup.services_id_, 0};
      }
    });
    ASSERT_EQ(start_from_master(/*is_app=*/false), 0);
    ASSERT_EQ(Comm_Svrd_Config::instance().init(), 0);
  }

  std::vector<uint32_t> ids_in_file() {
    EXPECT_EQ(client_.get_svcid_config(table_.get()), 0);
    std::vector<uint32_t> ids;
    for (const ServiceInfo& entry : std::span(table_->service_info_, table_->service_num_))
      ids.push_back(entry.svr_id_);
    return ids;
  }

  const std::unique_ptr<svcid_config> table_ = std::make_unique_for_overwrite<svcid_config>();
};

TEST_F(ClientPeers, TheBusDaemonKeepsItsPeersAddresses) {
  start_with_peers({
      {{5, 11}, {5, 12}},
      {{5, Server::kUnknownId}, {5, 13}},  // without its main server, no backup is asked for
      {{5, 14}, {6, 15}},                  // a backup must have the same type
      {{5, 16}, {5, 0}},
  });
  EXPECT_EQ(client_.init_svcid_config(), 0);
  EXPECT_EQ(ids_in_file(), (std::vector<uint32_t>{7, 11, 12, 14, 16}));
  EXPECT_EQ(logged("main route and backup svr_type not equal main[5|14] back[6|15]"), 1u);

  ASSERT_EQ(start_from_master(/*is_app=*/true), 0);
  const size_t questions = slave_.count(Server::kAddress);
  EXPECT_EQ(client_.init_svcid_config(), 0);
  EXPECT_EQ(slave_.count(Server::kAddress), questions) << "an application asks for none";
}

TEST_F(ClientPeers, WhatOtherProcessesHaveNotedStays) {
  start_with_peers({{{5, 11}, {}}});
  EXPECT_EQ(client_.init_svcid_config(), 0);
  // Another server writes its address into the file, and the daemon's own is lost.
  edit_config<svcid_config>("cfg/svcid.xml", [](svcid_config& table) {
    ASSERT_EQ(+table.service_num_, 2u);
    table.service_info_[0].svr_id_ = 8;
  });
  EXPECT_EQ(client_.init_svcid_config(), 0);
  EXPECT_EQ(ids_in_file(), (std::vector<uint32_t>{8, 11, 7}));
}

TEST_F(ClientPeers, ALostServerIsNotAskedAboutTheOthers) {
  start_with_peers({{{5, 11}, {5, 12}}, {{5, 13}, {}}, {{5, 14}, {}}});
  cfgsvr::ConfigLink link;
  link.init_plov_ex(client_.get_slave());
  slave_.spoil(Server::kAddress, [questions = 0](auto& reply) mutable {
    if (++questions == 2) reply.command = 1;  // which ends the connection
  });
  EXPECT_EQ(client_.update_svcid_config(link), 5095);
  EXPECT_EQ(slave_.count(Server::kAddress), 2u);
  EXPECT_EQ(ids_in_file(), (std::vector<uint32_t>{7, 11}));
}

TEST_F(ClientPeers, ManyGoInSeveralBatches) {
  std::vector<std::pair<ServicesId, ServicesId>> peers;
  for (uint32_t id = 100; id < 1200; ++id) peers.push_back({{5, id}, {5, id + 2000}});
  start_with_peers(peers);
  cfgsvr::ConfigLink link;
  link.init_plov_ex(client_.get_slave());
  EXPECT_EQ(client_.update_svcid_config_batch(link), 0);
  EXPECT_EQ(slave_.count(Server::kAddresses), 2u);
  EXPECT_EQ(ids_in_file().size(), 1 + 2200 - 1u) << "its own, and all but the unknown one";
}

TEST_F(ClientPeers, AnApplicationAsksTheSlaveAboutOthers) {
  cfgsvr::ServiceAddress place;
  std::vector<CfgSvrDeployInfo> deployments;
  EXPECT_EQ(client_.get_ip_info({5, 11}, &place), 5177);
  EXPECT_EQ(client_.get_svc_deploy_info({5, 11}, &deployments), -1);

  ASSERT_EQ(start_from_master(), 0);
  EXPECT_EQ(client_.get_ip_info({5, 11}, &place), 0);
  EXPECT_EQ(place.address, QOL_Sockaddr_In("10.0.0.1", 11));
  EXPECT_EQ(client_.get_ip_info({5, Server::kUnknownId}, &place), 5161);
  EXPECT_EQ(client_.get_svc_deploy_info({5, 11}, &deployments), 0);
  EXPECT_EQ(deployments.size(), 2u);
}

TEST_F(ClientPeers, ATableThatFailsToLoadChangesNothing) {
  EXPECT_EQ(client_.get_svcid_config(table_.get()), 5157);
  EXPECT_EQ(client_.update_svcid_config_file({5, 11}, {{"10.0.0.2", 80}, 3}), 0);
  write_files("cfg", {{"svcid.xml", "<svcid_config>"}});
  EXPECT_EQ(client_.get_svcid_config(table_.get()), 5157);
  EXPECT_EQ(client_.reload_svcid_config_local(), 5157);
  cfgsvr::ServiceAddress place;
  EXPECT_EQ(client_.get_ip_info({5, 11}, &place), 0);
  EXPECT_EQ(place.idc, 3u);
  client_.set_service_type(7);
  EXPECT_EQ(client_.reload_svcid_config_local(), 0);
}

TEST_F(ClientPeers, AnAddressThatCouldNotBeSavedIsSavedTheNextTime) {
  const auto note = [&] {
    return client_.update_svcid_config_file({5, 11}, {{"10.0.0.2", 80}, 3});
  };
  {
    const FullDisk disk(10);
    EXPECT_EQ(note(), 5157);
  }
  EXPECT_EQ(note(), 0);
  EXPECT_EQ(ids_in_file(), std::vector<uint32_t>{11});
}

TEST_F(ClientPeers, TheTableTellsWhetherItChanged) {
  cfgsvr::ServiceTable table;
  const QOL_Sockaddr_In address("10.0.0.2", 80);
  EXPECT_TRUE(table.add_svcid_config_item({5, 1}, {address, 3}));
  EXPECT_FALSE(table.add_svcid_config_item({5, 1}, {address, 3}));
  EXPECT_TRUE(table.add_svcid_config_item({5, 1}, {address, 4}));

  edit_config<svcid_config>("cfg/svcid.xml",
                            [](auto& full) { full.service_num_ = MAX_SVCID_NUM - 1; });
  ASSERT_EQ(table.load(), 0);
  EXPECT_TRUE(table.add_svcid_config_item({5, 1}, {address, 3}));
  EXPECT_FALSE(table.add_svcid_config_item({5, 2}, {address, 3}));
  EXPECT_EQ(logged("too many svcid items"), 1u);
}

}  // namespace
