/*
 * Tests how Comm_Svrd_Config turns the command line and the two XML files into one snapshot.
 * Before each test, the fixture sets a command line with type 20039 and has braksvrd.xml name
 * service 5, 6. A test then edits a file and calls init() or reload(), as an edit alone doesn't
 * reach the snapshot. The own service also depends on the command line, and there a change counts
 * at once.
 */
#include "commlib/comm/server/settings/server_config.h"

#include <gtest/gtest.h>

#include "commlib/comm/server/testing/run_folder.h"
#include "testing/files/folder_files.h"

namespace {

class ServerConfig : public testing::Test {
 protected:
  ServerConfig() {
    folder_.set_command_line("-t 20039");
    name_in_file(5, 6);
    edit([](framework_config&) {});
  }

  static void name_in_file(uint16_t type, uint32_t id) {
    edit_config<brak_config>("cfg/braksvrd.xml", [&](brak_config& brak) {
      brak.self_cfg.self_svr_info = {{}, type, id, 0};
    });
  }
  static void edit(const std::function<void(framework_config&)>& change) {
    edit_config<framework_config>("cfg/framework.xml", change);
  }

  RunFolder folder_;
  Comm_Svrd_Config& config_ = Comm_Svrd_Config::instance();
};

TEST_F(ServerConfig, TheFileSaysWhoTheServiceIsUnlessItsIdIsGiven) {
  EXPECT_EQ(config_.own_service(), ServicesId(20039, 0));
  ASSERT_EQ(config_.init(), 0);
  EXPECT_EQ(config_.own_service(), ServicesId(5, 6));
  folder_.set_command_line("-t 20039 -I 7");
  EXPECT_EQ(config_.own_service(), ServicesId(20039, 7));

  // Reloads, then reads the service from the snapshot's record. own_service() can't show this:
  // with an id on the command line, it answers without the record.
  const auto in_record = [&] {
    EXPECT_EQ(config_.reload(), 0);
    const SvrInfo self = config_.files()->brak.self_cfg.self_svr_info;
    return ServicesId(self.svr_type, self.svr_id);
  };
  EXPECT_EQ(in_record(), ServicesId(20039, 7)) << "the bus file is named after it";
  folder_.set_command_line("-I 7");
  EXPECT_EQ(in_record(), ServicesId(5, 7)) << "the type in the file stays";
  folder_.set_command_line("-t 20039 -I 7 -a 10.0.0.5");
  EXPECT_EQ(in_record(), ServicesId(5, 6)) << "the configuration server's file";
  EXPECT_EQ(config_.app_config_path(), folder_.path() + "/cfg/gamesvr_config.xml");
}

TEST_F(ServerConfig, AFileThatFailsToLoadChangesNothing) {
  edit([](framework_config& config) {
    config.log_info_.monitor_uin_count_ = config.log_info_.monitor_cmd_count_ = 1;
    config.log_info_.monitor_uin_list_[0] = 11;
    config.log_info_.monitor_cmd_list_[0] = 22;
  });
  EXPECT_FALSE(config_.is_monitor_uin(11));
  ASSERT_EQ(config_.init(), 0);

  name_in_file(8, 9);
  // braksvrd.xml now names 8, 9 and is still well formed, so only framework.xml fails. The good
  // file must not be taken alone: the own service stays 5, 6.
  write_files(".", {{"cfg/framework.xml", "<framework_config><log_info_>"}});
  EXPECT_EQ(config_.reload(), 5156);
  // With both files broken, the result is the one for braksvrd.xml.
  write_files(".", {{"cfg/braksvrd.xml", "<"}});
  EXPECT_EQ(config_.reload(), 5155);
  EXPECT_EQ(config_.own_service(), ServicesId(5, 6));
  EXPECT_TRUE(config_.is_monitor_uin(11) && config_.is_monitor_cmd(22));
  EXPECT_FALSE(config_.is_monitor_uin(22) || config_.is_monitor_cmd(11));
}

TEST_F(ServerConfig, TraceItemsHaveWildcards) {
  const struct {
    uint32_t sender, receiver, game;
    bool matches;
  } kItems[] = {
      {1, 2, 100, true}, {1, 2, 0, true},    {0, 2, 0, true},  {1, 0, 0, true},  {0, 2, 100, true},
      {1, 0, 100, true}, {0, 0, 100, false}, {0, 0, 0, false}, {2, 1, 0, false}, {1, 2, 101, false},
  };
  // Each item is loaded alone and tried on a frame from type 1 to type 2 in game 100. So {0, 2, 0}
  // matches, and {1, 2, 101} fails on the game alone.
  for (const auto& item : kItems) {
    edit([&](framework_config& config) {
      config.trace_data_conf_.trace_item_cnt_ = 1;
      config.trace_data_conf_.trace_item_[0] = {{}, item.sender, item.receiver, item.game};
    });
    ASSERT_EQ(config_.reload(), 0);
    EXPECT_EQ(config_.is_trace_data(1, 2, 100), item.matches) << &item - kItems;
    // A 0 is a wildcard only in an item, not in a frame. A plain search for the frame 1, 0, 100
    // would wrongly find the item {1, 0, 100}.
    EXPECT_FALSE(config_.is_trace_data(1, 0, 100) || config_.is_trace_data(0, 2, 100));
  }
}

TEST_F(ServerConfig, TheFirstThresholdForAllGamesHolds) {
  edit([](framework_config& config) {
    OverLoadConf& overload = config.overload_conf_;
    overload.cmd_overload_num_cnt_ = 3;
    // This entry is for one game, so it is passed over although it comes first. The next two are
    // for all games, and 20 wins over 30 by its place.
    overload.cmd_overload_num_conf_[0] = {{}, 5, 6, /*app_id_=*/7, 10};
    overload.cmd_overload_num_conf_[1] = {{}, 5, 6, 0, 20};
    overload.cmd_overload_num_conf_[2] = {{}, 5, 6, 0, 30};
  });
  ASSERT_EQ(config_.init(), 0);
  EXPECT_EQ(config_.get_cmd_overload_threshold(5, 6), 20u);
  EXPECT_EQ(config_.get_cmd_overload_threshold(5, 7), 0u);
}

TEST_F(ServerConfig, WritesTheOwnServiceOrSaysWhyNot) {
  {
    const FullDisk disk(100);
    EXPECT_EQ(config_.update_brak_self_svcid({5, 6}), 0) << "there is nothing to write";
    EXPECT_NE(config_.update_brak_self_svcid({8, 9}), 0);
  }
  EXPECT_EQ(config_.update_brak_self_svcid({8, 9}), 0);
  // The update changes the file and not the snapshot, so own_service() can't answer 8, 9 before
  // this load.
  ASSERT_EQ(config_.init(), 0);
  EXPECT_EQ(config_.own_service(), ServicesId(8, 9));
  std::filesystem::remove("cfg/braksvrd.xml");
  EXPECT_EQ(config_.update_brak_self_svcid({8, 9}), ksb::kCannotRead);
}

}  // namespace
