// ConfigClientTest: a test of CfgSvrSdk, the client of the configuration servers. The client runs
// in an empty folder. It has two configuration servers to ask: a master, and the slave that the
// master names (see server_addresses.h).
#pragma once

#include <gtest/gtest.h>

#include <algorithm>

#include "commlib/comm/server/testing/run_folder.h"
#include "commlib/comm/server/testing/stand_in_config_server.h"
#include "testing/eventually.h"
#include "testing/files/folder_files.h"
#include "testing/hand_moved_clock.h"
#include "testing/log_lines.h"

// Moves the clock to the client's next pass, and waits until the pass is over. The clock must not
// move while the client is at work, as its time-outs run on the same clock.
inline bool run_client_pass(HandMovedClock& clock) {
  CfgSvrSdk& client = CfgSvrSdk::instance();
  const auto sleeps = [&] { return client.next_pass_time().has_value(); };
  if (!eventually(sleeps)) return false;
  clock.advance((*client.next_pass_time() - clock.uptime()).duration());
  client.wake_task();
  return eventually(sleeps);
}

class ConfigClientTest : public testing::Test {
 protected:
  using Server = StandInConfigServer;
  static constexpr ServicesId kOwn{20039, 7};

  ConfigClientTest() { master_.assign(slave_); }

  void put_file(const std::string& name, const std::string& content) {
    for (Server* server : {&master_, &slave_}) server->put_file(name, content);
  }

  int32_t start(const std::string& options, bool is_app = true) {
    folder_.set_command_line(options);
    return client_.init(is_app);
  }
  int32_t start_from_master(bool is_app = true) {
    return start("-t 20039 -a " + master_.ip(), is_app);
  }

  size_t logged(const std::string& text) const {
    return std::ranges::count_if(log_.lines(),
                                 [&](auto& line) { return line.find(text) != line.npos; });
  }

  LogLines log_;
  HandMovedClock clock_;
  Server master_, slave_;
  RunFolder folder_;
  CfgSvrSdk& client_ = CfgSvrSdk::instance();
};
