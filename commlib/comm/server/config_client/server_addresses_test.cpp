#include "commlib/comm/server/config_client/server_addresses.h"

#include "commlib/comm/server/testing/config_client_test.h"

namespace {

using ServerAddresses = ConfigClientTest;
using Texts = std::vector<std::string>;

TEST_F(ServerAddresses, TheListFileHasCommentsAndBlanks) {
  Texts addresses{"there before"};
  EXPECT_EQ(cfgsvr::get_cfgsvr_iplist_from_file("list", &addresses), -1);
  write_files(".", {{"list", "#!/bin/sh\n\n  10.0.0.1 \r\n #10.0.0.2\n10.0.0.3"}});
  EXPECT_EQ(cfgsvr::get_cfgsvr_iplist_from_file("list", &addresses), 0);
  EXPECT_EQ(addresses, (Texts{"there before", "10.0.0.1", "10.0.0.3"}));
}

TEST_F(ServerAddresses, TheSlaveFileHasFourItems) {
  cfgsvr::ConfigServer slave;
  EXPECT_EQ(cfgsvr::get_slave_cfgsvr_info_from_file("slave", &slave), -1);
  const std::pair<std::string, int> kCases[] = {{"", -2},
                                                {"10.0.0.1 9000 2\n", -3},
                                                {std::string(200, 'x'), -3},
                                                {" 10.0.0.1 9000 2 17\n", 0}};
  for (const auto& [line, result] : kCases) {
    write_files(".", {{"slave", line}});
    EXPECT_EQ(cfgsvr::get_slave_cfgsvr_info_from_file("slave", &slave), result) << line;
  }
  EXPECT_EQ(slave.text(), "2|17|10.0.0.1|9000");
}

TEST_F(ServerAddresses, MastersAreAskedInOrderUntilOneNamesASlave) {
  Server last, backup, listed;  // these masters name no slave
  write_files(folder_.top(), {{"bin/cfgsvr_iplist.sh", listed.ip() + "\n" + master_.ip()}});
  cfgsvr::SlaveFinder finder;
  finder.turn_to_master(backup.ip());
  finder.keep_master_as_backup();
  finder.turn_to_master(last.ip());

  size_t lines_seen = 0;
  const auto asked = [&] {
    Texts masters;
    for (const Texts lines = log_.lines(); lines_seen < lines.size(); ++lines_seen) {
      char ip[32];
      if (sscanf(lines[lines_seen].c_str(), "3 [TAG:][cfgsvrsdk] get_slave_cfgsvr_info from %31s",
                 ip) == 1)
        masters.push_back(ip);
    }
    return masters;
  };
  cfgsvr::ConfigServer slave;
  EXPECT_EQ(finder.get_slave_cfgsvr_info({20039, 1}, &slave), 0);
  EXPECT_EQ(slave.ip, slave_.ip());
  EXPECT_EQ(asked(), (Texts{last.ip(), backup.ip(), listed.ip(), master_.ip()}));

  master_.kill();
  EXPECT_EQ(finder.get_slave_cfgsvr_info({20039, 1}, &slave), 5163);
  Texts all{master_.ip(), backup.ip(), listed.ip(), master_.ip()};
  for (const char* ip : cfgsvr::builtin_addresses()) all.push_back(ip);
  EXPECT_EQ(asked(), all);
}

}  // namespace
