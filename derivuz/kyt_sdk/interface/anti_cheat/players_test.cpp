#include "derivuz/kyt_sdk/interface/anti_cheat/players.h"

#include <gtest/gtest.h>

#include "derivuz/kyt_sdk/base/sdk_state.h"
#include "derivuz/kyt_sdk/base/settings/closed_interface.h"
#include "derivuz/kyt_sdk/base/settings/configuration.h"
#include "derivuz/kyt_sdk/interface/at_edge.h"
#include "derivuz/kyt_sdk/plugins/testing/anti_cheat_road.h"
#include "derivuz/kyt_sdk/protocol/commands.h"
#include "testing/process/allocations.h"

namespace kyt_sdk_impl {
namespace {

constexpr KytSdkAccount kAnn = {.account_ = "Ann",
                                .account_type_ = KYT_SDK_ACCOUNT_OPENID,
                                .plat_id_ = KYT_SDK_PLATFORM_MOBILE,
                                .game_id_ = 99,
                                .world_id_ = 5,
                                .channel_id_ = 0,
                                .role_id_ = 6,
                                .reserve_buf_ = {}};

// An AntiCheatRoad has a game on one side of the plugins, and a backend for tests on the other.
class Players : public AntiCheatRoad {
 protected:
  Players() {
    activate(KytSdkPluginId::kUserControl, nullptr);
    KytSdkFramework::set_init_succ(true);
    KytSdkFramework::set_game_id(1234);
  }
  ~Players() override { KytSdkFramework::set_init_succ(false); }

  const std::string packet_ = packets::package(7, "up");  // with any command, such as 7
  KytSdkAddUserExInfo add_ = {kAnn, 8, nullptr, nullptr};
  KytSdkAddUserV1Info add_v1_ = {kAnn, 8, nullptr, 2, nullptr};
  KytSdkDelUserInfo delete_ = {kAnn, nullptr};
  KytSdkRecvDataInfo data_ = {kAnn, static_cast<uint32_t>(packet_.size()),
                              reinterpret_cast<const uint8_t*>(packet_.data()), nullptr};
};

TEST_F(Players, AreReportedUnlessTheInterfaceIsClosed) {
  using namespace commands;
  using Commands = std::vector<uint32_t>;
  const struct {
    uint32_t closed;
    Commands at_backend;
  } kCases[] = {
      {0, {kAddUser, kAddUserV1, kTickUser, kDeleteUser, kChannelData}},
      {kInterfaceAddUser, {kTickUser, kDeleteUser, kChannelData}},
      {kInterfaceTickUser, {kAddUser, kAddUserV1, kDeleteUser, kChannelData}},
      {kInterfaceDelUser, {kAddUser, kAddUserV1, kTickUser, kChannelData}},
      {kInterfaceAntiData, {kAddUser, kAddUserV1, kTickUser, kDeleteUser}},
  };
  for (const auto& c : kCases) {
    SCOPED_TRACE(c.closed);
    const auto config = default_config();
    config->base_config_.close_interf_value_ = c.closed;
    set_config(config);
    EXPECT_EQ(kyt_sdk_add_user_ex(&add_), 0);
    EXPECT_EQ(kyt_sdk_add_user_v1(&add_v1_), 0);
    EXPECT_EQ(kyt_sdk_tick_user(&add_), 0);
    EXPECT_EQ(kyt_sdk_del_user(&delete_), 0);
    EXPECT_EQ(kyt_sdk_recv_data_from_client(&data_), 0);

    Commands commands;
    for (const WireMessage& message : at_backend()) {
      commands.push_back(message.command);
      EXPECT_EQ(message.player.value().game_id, 1234u) << "and not the account's 99";
    }
    EXPECT_EQ(commands, c.at_backend);
  }
  EXPECT_EQ(add_.account_.game_id_, 1234u) << "changed in the game's record, too";
  EXPECT_EQ(data_.account_.game_id_, 1234u);
  EXPECT_EQ(delete_.account_.game_id_, 99u);
}

TEST_F(Players, NeedARecordAndData) {
  EXPECT_EQ(kyt_sdk_add_user_ex(nullptr), kInvalidCall);
  EXPECT_EQ(kyt_sdk_add_user_v1(nullptr), kInvalidCall);
  EXPECT_EQ(kyt_sdk_tick_user(nullptr), kInvalidCall);
  EXPECT_EQ(kyt_sdk_del_user(nullptr), kInvalidCall);
  EXPECT_EQ(kyt_sdk_recv_data_from_client(nullptr), kInvalidCall);

  KytSdkRecvDataInfo empty = data_;
  empty.anti_data_len_ = 0;
  EXPECT_EQ(kyt_sdk_recv_data_from_client(&empty), kInvalidCall);
  KytSdkRecvDataInfo nowhere = data_;
  nowhere.anti_data_ = nullptr;
  EXPECT_EQ(kyt_sdk_recv_data_from_client(&nowhere), kInvalidCall);
}

TEST_F(Players, SendPacketsWithoutTakingMemory) {
  kyt_sdk_recv_data_from_client(&data_);
  const int before = allocations();
  for (int i = 0; i < 100; ++i) EXPECT_EQ(kyt_sdk_recv_data_from_client(&data_), 0);
  EXPECT_EQ(allocations(), before);
}

TEST_F(Players, CantBeReportedWithoutALink) {
  KytSdkBusMgr::instance().fini();
  EXPECT_EQ(kyt_sdk_add_user_ex(&add_), kCallFailed);
  EXPECT_EQ(kyt_sdk_tick_user(&add_), kCallFailed);
  EXPECT_EQ(kyt_sdk_del_user(&delete_), kCallFailed);
  EXPECT_EQ(kyt_sdk_recv_data_from_client(&data_), kCallFailed);
}

}  // namespace
}  // namespace kyt_sdk_impl
