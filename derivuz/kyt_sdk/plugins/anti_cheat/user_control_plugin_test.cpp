#include "derivuz/kyt_sdk/plugins/anti_cheat/user_control_plugin.h"

#include "derivuz/kyt_sdk/base/sdk_state.h"
#include "derivuz/kyt_sdk/base/statistics/reporter.h"
#include "derivuz/kyt_sdk/plugins/plugin_result.h"
#include "derivuz/kyt_sdk/plugins/testing/anti_cheat_road.h"
#include "testing/process/fresh_process.h"

namespace kyt_sdk_impl {
namespace {

using namespace packets;

class UserControlAlone : public AntiCheatRoad {};

// This runs in a process of its own: a plugin keeps its callback, so an earlier test's would be
// called.
TEST_F(UserControlAlone, AnswersNoPunishmentWithoutACallback) {
  in_fresh_process([] {
    activate(KytSdkPluginId::kUserControl, nullptr);
    const AccountRecord account = mobile_player();
    const std::string body = zeros(20);
    const auto frame = Comm_App_Frame::create(100);
    frame->fill_framehead(0, 0, 300003, 0);
    frame->set_appdata(static_cast<uint32_t>(body.size()), body.data());
    EXPECT_EQ(KytSdkUserControlPlugin::instance().on_server_msg({frame.get(), &account}),
              kNoGameCallback);
    EXPECT_TRUE(at_backend().empty());
  });
}

std::string characters(const uint8_t* bytes, size_t length) {
  return std::string(reinterpret_cast<const char*>(bytes), length);
}

class UserControl : public AntiCheatRoad {
 protected:
  UserControl() { activate(KytSdkPluginId::kUserControl, take_notice); }

  static int32_t tell(UserControlMsg message) {
    return KytSdkUserControlPlugin::instance().on_client_msg(&message);
  }

  static inline std::string notice_;  // the last notice, in words

 private:
  static int32_t take_notice(void* record) {
    const auto& notice = *static_cast<const UserNotice*>(record);
    notice_ = notice.account.account_id_.account_;
    if (notice.type == UserNotice::kPunish) {
      const auto& punish = static_cast<const PunishNotice&>(notice);
      notice_ += " game " + std::to_string(punish.game_id) + " room " +
                 std::to_string(punish.room_id) + " mode " + std::to_string(punish.punish_mode) +
                 " time " + std::to_string(punish.punish_time) + " " +
                 characters(punish.punish_info, punish.punish_info_len) + " " +
                 characters(punish.punish_reason, punish.punish_reason_len);
    } else {
      const auto& data = static_cast<const DataNotice&>(notice);
      notice_ += " data " + characters(data.data, data.data_len);
    }
    return game_answer;
  }
};

std::string text(const std::string& value) {
  return u32(static_cast<uint32_t>(value.size() + 1)) + value + u8(0);
}

TEST_F(UserControl, TellsTheBackendWhoIsThere) {
  const std::string long_name(300, 'n');
  const UserControlMsg message = {.msg_id = 0,
                                  .account = mobile_player(),
                                  .client_version = 9,
                                  .server_ip = 0x7F000001,
                                  .client_ip = 0x100000002,
                                  .game_id = 0x10004,
                                  .world_id = 0x10005,
                                  .role_name = "Ann the Brave",
                                  .change_svr = 6};
  const std::string entry =
      u16(0) + u16(5) + u16(4) + u32(kNow) + u32(9) + u32(2) + u32(0x7F000001);
  const struct {
    const char* what;
    uint32_t msg_id;
    const char* role_name;
    uint32_t command;
    std::string body;
  } kCases[] = {
      {"add", 1, "Ann", 310039, entry + text("Ann")},
      {"add, no name", 1, nullptr, 310039, entry + text("")},
      {"add, a long name", 1, long_name.c_str(), 310039, entry + text(long_name.substr(0, 255))},
      {"add v1", 6, "Ann", 310049, entry + u16(6) + u16(0) + text("Ann")},
      {"delete", 2, nullptr, 310041, u16(0) + u16(2) + u32(kNow)},
      {"tick", 5, "Ann", 310043, u32(2) + u32(0x7F000001) + text("Ann")},
  };
  for (const auto& c : kCases) {
    SCOPED_TRACE(c.what);
    UserControlMsg one = message;
    one.msg_id = c.msg_id;
    one.role_name = c.role_name;
    EXPECT_EQ(tell(one), 0);
    const auto sent = at_backend();
    ASSERT_EQ(sent.size(), 1u);
    EXPECT_EQ(sent[0].command, c.command);
    EXPECT_EQ(sent[0].body, c.body);
    EXPECT_EQ(sent[0].player.value().account, "Ann");
  }
}

TEST_F(UserControl, RefusesWhatItCannotTell) {
  auto& reporter = KytSdkReporter::instance();
  reporter.take_values();
  EXPECT_EQ(tell({.msg_id = 3, .account = mobile_player()}), kUserMessageUnknown);
  EXPECT_EQ(reporter.value(KytSdkStatId::kUserMessagesFailed, 0, 3), 1u);
  EXPECT_EQ(KytSdkUserControlPlugin::instance().on_client_msg(nullptr), kNoUserMessage);
  KytSdkBusMgr::instance().fini();
  EXPECT_EQ(tell({.msg_id = 1, .account = mobile_player()}), kUserMessageNotSent);
}

TEST_F(UserControl, DropsPcPlayersOfTheHopvexFrontEnd) {
  configure([](Config& config) { config.base_config_.is_hopvex_drop_mmog_data_ = 1; });
  KytSdkFramework::set_init_by_hopvex(true);
  EXPECT_EQ(tell({.msg_id = 1, .account = pc_player()}), 0);
  EXPECT_EQ(send_up(pc_player(), package(7, "")), 0);
  EXPECT_TRUE(at_backend().empty());
  EXPECT_EQ(tell({.msg_id = 1, .account = mobile_player()}), 0);
  EXPECT_EQ(at_backend().size(), 1u);
  KytSdkFramework::set_init_by_hopvex(false);
}

// Punishments (300003) and data (300027) come in the same record, and the backend is told the
// game's result for both.
TEST_F(UserControl, TellsTheGameWhatTheBackendDecides) {
  const std::string body =
      u16(0) + u16(12) + u32(0) + u32(3) + u32(60) + u16(4) + "info" + u16(6) + "reason";
  const struct {
    uint32_t command;
    std::string body;
    int32_t game_answer;
    int32_t result;
    std::string notice;
    Packets answered;
    Settings settings = nullptr;
  } kCases[] = {
      {300003, body, 0, 0, "Ann game 7 room 12 mode 3 time 60 info reason", {u32(12) + u32(0)}},
      {300003,
       body,
       5,
       kGameFailedNotice,
       "Ann game 7 room 12 mode 3 time 60 info reason",
       {u32(12) + u32(5)}},
      {300027, body, 0, 0, "Ann data reason", {u32(12) + u32(0)}},
      {300003, body.substr(0, 29), 0, kBodyInvalid, "", {}},
      {300004, body, 0, kCommandUnknown, "", {}},
      {300003, body, 0, 0, "", {}, [](Config& c) { c.base_config_.close_interf_value_ = 0x100; }},
  };
  const AccountRecord account = mobile_player();
  for (const auto& c : kCases) {
    SCOPED_TRACE(c.command);
    configure(c.settings);
    notice_.clear();
    game_answer = c.game_answer;
    const auto frame = Comm_App_Frame::create(1000);
    frame->fill_framehead(0, 0, c.command, 0);
    frame->process_handler_ = 0x10007;
    frame->transaction_id_ = 99;
    frame->set_appdata(static_cast<uint32_t>(c.body.size()), c.body.data());
    EXPECT_EQ(KytSdkUserControlPlugin::instance().on_server_msg({frame.get(), &account}), c.result);
    EXPECT_EQ(notice_, c.notice);
    Packets answered;
    for (const WireMessage& message : at_backend()) {
      EXPECT_EQ(message.command, 300004u);
      EXPECT_EQ(message.backfill_transaction_id, 99u);
      answered.push_back(message.body);
    }
    EXPECT_EQ(answered, c.answered);
  }
}

}  // namespace
}  // namespace kyt_sdk_impl
