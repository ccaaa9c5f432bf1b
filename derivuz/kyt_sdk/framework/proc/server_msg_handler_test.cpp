/*
 * Sends messages through the receive pipe and checks which plugin gets them, and in what form. The
 * fixture activates a recording plugin for each of eight ids. A test puts messages in with
 * receive_message(), calls the handler once per frame, and reads the result from the plugins'
 * calls and from the statistics. The handler returns 0 for a frame that reached nobody as well, so
 * the calls and counts tell the cases apart.
 */
#include "derivuz/kyt_sdk/framework/proc/server_msg_handler.h"

#include <gtest/gtest.h>

#include <list>

#include "derivuz/kyt_sdk/base/result_code.h"
#include "derivuz/kyt_sdk/base/settings/closed_interface.h"
#include "derivuz/kyt_sdk/base/settings/configuration.h"
#include "derivuz/kyt_sdk/base/statistics/reporter.h"
#include "derivuz/kyt_sdk/framework/testing/recording_plugin.h"
#include "derivuz/kyt_sdk/link/pipe/pipes.h"
#include "derivuz/kyt_sdk/link/testing/receive_message.h"
#include "testing/log_lines.h"

namespace kyt_sdk_impl {
namespace {

// Anti-cheat data, with the number of its business.
std::string anti_data(uint16_t business) {
  // The number lies in bytes 8 and 9, high byte first: 0x0101 becomes 1 and 1, while business 1
  // becomes 0 and 1. Ten bytes are thus the shortest body that names a business.
  std::string body(10, '\0');
  body[8] = static_cast<char>(business >> 8);
  body[9] = static_cast<char>(business);
  return body;
}

// A frame as it lies in the body of another one: its head is in host order.
std::string inner_frame(uint32_t command, const std::string& body, int length_error = 0) {
  // A length_error other than 0 makes the head state a wrong length, while the bytes stay the
  // same.
  const Comm_App_Frame head(command,
                            static_cast<uint32_t>(sizeof(head) + body.size() + length_error));
  return std::string(reinterpret_cast<const char*>(&head), sizeof(head)) + body;
}

// Each message takes the whole way from the bytes that a proxy sends to the plugin.
class Dispatch : public testing::Test {
 protected:
  Dispatch() {
    KytSdkBusMgr::instance().init();
    KytSdkReporter::instance().take_values();
    // A std::list never moves its elements, so a plugin keeps its address while further ones are
    // added.
    for (const uint32_t id : {2, 3, 4, 6, 11, 14, 17, 18}) {
      plugins_.emplace_back(id);
      KytSdkPluginMgr::instance().activate_plugin(id, nullptr, nullptr);
      plugins_.back().calls();
    }
  }
  // The settings outlive the fixture, so a closed interface would also silence the tests that
  // follow.
  ~Dispatch() override {
    KytSdkBusMgr::instance().fini();
    set_config(default_config());
  }

  // Which plugin has got a message, and the message: "3: server 300001 ...".
  std::string taken() {
    // Reading the calls empties them, so a result holds only what came since the last reading. It
    // is empty if no plugin got anything.
    std::string all;
    for (RecordingPlugin& plugin : plugins_)
      for (const std::string& call : plugin.calls())
        all += std::to_string(static_cast<int>(plugin.id())) + ": " + call;
    return all;
  }

  static uint64_t counted(KytSdkStatId id, uint32_t sub_id) {
    return KytSdkReporter::instance().value(id, 0, sub_id);
  }

  std::list<RecordingPlugin> plugins_;
  KytSdkServerMsgHandler& handler_ = KytSdkServerMsgHandler::instance();
};

TEST_F(Dispatch, HandsEachCommandToItsPlugin) {
  struct Case {
    uint32_t command;
    int plugin;
  };
  // A plugin of 0 means that nobody owns the command. Such a frame is still counted as dispatched,
  // and once more as being without a plugin.
  const Case kCases[] = {
      {300003, 2},    {300012, 17},   {300014, 17}, {300015, 17}, {300016, 4},  {20140064, 4},
      {25000014, 4},  {28000002, 4},  {300022, 18}, {300026, 18}, {300041, 18}, {970308, 6},
      {20140034, 11}, {20140048, 14}, {300027, 0},  {1, 0},
  };
  for (const Case& c : kCases) {
    receive_message(c.command, "x");
    EXPECT_EQ(handler_.proc_received_server_msg(), 0);
    const std::string command = std::to_string(c.command);
    EXPECT_EQ(taken(), c.plugin ? std::to_string(c.plugin) + ": server " + command + " x" : "");
    EXPECT_EQ(counted(KytSdkStatId::kFramesDispatched, c.command), 1u);
    EXPECT_EQ(counted(KytSdkStatId::kFramesWithoutPlugin, c.command), c.plugin ? 0u : 1u);
  }
  EXPECT_EQ(handler_.proc_received_server_msg(), kNoFrameLeft);
}

TEST_F(Dispatch, LooksAtTheBusinessOfAntiCheatData) {
  struct Case {
    const char* behaviour;
    std::string body;
    bool taken;
  };
  const Case kCases[] = {
      {"business 1", anti_data(1), true},
      {"business 10", anti_data(10), true},
      {"an unknown business", anti_data(2), false},
      {"the high byte counts", anti_data(0x0101), false},
      {"too short to name one", anti_data(1).substr(0, 9), false},
      {"no body", "", false},
  };
  for (const uint32_t command : {300001, 300035}) {
    for (const Case& c : kCases) {
      SCOPED_TRACE(c.behaviour);
      receive_message(command, c.body);
      EXPECT_EQ(handler_.proc_received_server_msg(), 0);
      // Only the prefix is compared, as the rest holds the binary body.
      EXPECT_EQ(taken().substr(0, 2), c.taken ? "3:" : "");
    }
  }
  // One for each of the two commands, as the body with business 2 was sent under both.
  EXPECT_EQ(counted(KytSdkStatId::kUnknownAntiBusiness, 2), 2u);
}

TEST_F(Dispatch, OpensAFrameWithinAFrame) {
  struct Case {
    const char* behaviour;
    std::string body;
    const char* taken;
  };
  // With an error of -1 or 1 the stated length misses the real one by a single byte, which is
  // enough to lose the frame. In the last case the inner frame is a wrapper itself: it isn't
  // opened, and no plugin takes its command.
  const Case kCases[] = {
      {"the inner frame fills the body", inner_frame(300003, "x"), "2: server 300003 x"},
      {"it has no body of its own", inner_frame(300003, ""), "2: server 300003 "},
      {"its length is too small", inner_frame(300003, "x", -1), ""},
      {"its length is too large", inner_frame(300003, "x", 1), ""},
      {"its head is cut", inner_frame(300003, "").substr(0, sizeof(Comm_App_Frame) - 1), ""},
      {"there is no inner frame", "", ""},
      {"only one frame is opened", inner_frame(313015, inner_frame(300003, "x")), ""},
  };
  for (const Case& c : kCases) {
    SCOPED_TRACE(c.behaviour);
    receive_message(313015, c.body);
    EXPECT_EQ(handler_.proc_received_server_msg(), 0);
    EXPECT_EQ(taken(), c.taken);
  }
}

TEST_F(Dispatch, TellsThePluginWhoThePlayerIs) {
  std::string account;
  // The front plugin is the one with id 2, which owns command 300003. The account belongs to the
  // outer message, as an inner frame carries none.
  plugins_.front().on_frame = [&](const ServerMsgFrame& message) {
    account = message.account->account_id_.account_;
  };
  receive_message(313015, inner_frame(300003, "x"));
  handler_.proc_received_server_msg();
  // The account that receive_message() uses if the test names none.
  EXPECT_EQ(account, "abc");
}

TEST_F(Dispatch, GoesOnBehindAFrameThatDoesNotUnpack) {
  const LogLines log;
  receive_message(300003, "bad", std::string(70, 'x'));  // the account's name is too long
  receive_message(300003, "good");
  // The bad frame is used up by the failed call, so the next call gets the good one instead of
  // failing on the same bytes again.
  EXPECT_EQ(handler_.proc_received_server_msg(), kFetchFailed);
  EXPECT_EQ(counted(KytSdkStatId::kReceivePipeFailed, 0), 1u);
  EXPECT_NE(log.text().find("fail to fetch frame from socket channel, ret: 5043045"),
            std::string::npos);
  EXPECT_EQ(handler_.proc_received_server_msg(), 0);
  EXPECT_EQ(taken(), "2: server 300003 good");
}

TEST_F(Dispatch, DropsFramesWhileTheInterfaceIsClosed) {
  auto settings = default_config();
  settings->base_config_.close_interf_value_ = kInterfaceServerMessages;
  // The one command that still gets through while the interface is closed.
  settings->base_config_.special_open_down_cmd_info_.cmd_cnt_ = 1;
  settings->base_config_.special_open_down_cmd_info_.cmd_list_[0] = 300003;
  set_config(settings);
  receive_message(300016, "closed");
  receive_message(300003, "open");
  // Closed frames return 0 like any other, so the loop runs past them to the end of the pipe.
  while (handler_.proc_received_server_msg() != kNoFrameLeft) {
  }
  EXPECT_EQ(taken(), "2: server 300003 open");
}

TEST_F(Dispatch, CountsAPluginThatFails) {
  // The failure is counted under the id of the plugin, here 2, and not under the command.
  plugins_.front().result = 7;
  receive_message(300003, "x");
  EXPECT_EQ(handler_.proc_received_server_msg(), 0);
  EXPECT_EQ(counted(KytSdkStatId::kServerMessagesFailed, 2), 1u);
}

}  // namespace
}  // namespace kyt_sdk_impl
