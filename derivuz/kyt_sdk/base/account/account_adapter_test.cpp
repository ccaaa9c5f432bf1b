#include "derivuz/kyt_sdk/base/account/account_adapter.h"

#include <gtest/gtest.h>

#include <cstring>
#include <fstream>

#include "derivuz/kyt_sdk/base/sdk_state.h"
#include "derivuz/kyt_sdk/base/settings/configuration.h"
#include "derivuz/kyt_sdk/base/settings/extra_config.h"
#include "derivuz/kyt_sdk/base/statistics/reporter.h"
#include "include/kyt_sdk/server_api.h"
#include "testing/files/temp_root.h"

namespace kyt_sdk_impl {
namespace {

using namespace KytSdkAccountAdapter;

struct OpenidCase {
  std::string openid;
  uint32_t plat_id;
  int32_t result;
  int account_type;
  int stored_plat_id;
};

TEST(AccountAdapter, TakesOpenids) {
  const OpenidCase cases[] = {
      {std::string(28, 'a'), 1, 0, 4, 1},
      {std::string(32, 'a'), 12, 0, 2, 12},
      {std::string(64, 'a'), 0, 0, 6, 0},
      {"a", 5, 0, 6, 0},
      {"a", 300, 0, 6, 0},
      {std::string(65, 'a'), 1, -1, 99, 99},
      {std::string("abc\0efghij", 10), 1, -3, 99, 99},
  };
  for (const OpenidCase& c : cases) {
    const KytSdkOpenid openid{c.openid.data(), static_cast<uint8_t>(c.openid.size())};
    AccountRecord account{};
    account.account_id_.account_type_ = account.plat_id_ = 99;
    EXPECT_EQ(set_account(openid, 7, c.plat_id, 8, 9, &account), c.result) << c.openid;
    EXPECT_EQ(account.account_id_.account_type_, c.account_type) << c.openid;
    EXPECT_EQ(account.plat_id_, c.stored_plat_id) << c.openid;
    EXPECT_EQ(account.account_id_.account_, c.result == 0 ? c.openid : "") << c.openid;
  }
  AccountRecord account{};
  EXPECT_EQ(set_account({nullptr, 5}, 7, 1, 8, 9, &account), -2);
  EXPECT_EQ(set_account_ex({"abcdef", 3}, 7, 255, 8, 9, &account), 0);
  EXPECT_STREQ(account.account_id_.account_, "abc");
  EXPECT_EQ(account.account_id_.account_type_, 601);
  EXPECT_EQ(account.plat_id_, 255);
}

TEST(AccountAdapter, CountsPlatformsThatItDoesNotKnow) {
  KytSdkReporter& reporter = KytSdkReporter::instance();
  reporter.take_values();
  AccountRecord account;
  for (const uint32_t plat_id : {5, 300, 98, 99, 200}) {
    set_account({"a", 1}, 7, plat_id, 8, 9, &account);
  }
  for (const uint32_t sub_id : {5, 300 % 256, 98}) {  // a platform has one byte
    EXPECT_EQ(reporter.value(KytSdkStatId::kUnknownPlatform, 0, sub_id), 1u) << sub_id;
  }
  EXPECT_EQ(reporter.value(KytSdkStatId::kUnknownPlatform, 0, 99), 2u);
}

TEST(AccountAdapter, ConvertsServerAccountsBothWays) {
  YufSdkAccount from_game{};
  memset(from_game.account, 'a', sizeof(from_game.account));  // no NUL
  from_game.account_type = 0x10002;
  from_game.plat_id = 3;
  from_game.game_id = 7;
  from_game.world_id = 8;
  const AccountRecord account = set_server_account(from_game);
  EXPECT_EQ(account.account_id_.account_, std::string(64, 'a'));
  EXPECT_EQ(account.account_id_.account_type_, 2);

  const YufSdkAccount to_game = set_account_u32_types(account);
  EXPECT_EQ(to_game.account, std::string(64, 'a'));
  EXPECT_EQ(to_game.account_type, 2u);
  EXPECT_EQ(to_game.plat_id, 3u);
  EXPECT_EQ(to_game.game_id, 7u);
  EXPECT_EQ(to_game.world_id, 8u);
}

TEST(AccountAdapter, GivesTheGameNoRemainsOfOtherPlayersNames) {
  AccountRecord account = set_account_from_buffer("another player", 14, 1, 7, 1, 8, 0, 0);
  strcpy(account.account_id_.account_, "ann");  // as a received record is used again
  std::string ann = "ann";
  ann.resize(sizeof(KytSdkAccount::account_));
  const KytSdkAccount in_callbacks = to_public(account);
  EXPECT_EQ(std::string(in_callbacks.account_, ann.size()), ann);
  const YufSdkAccount of_server_api = set_account_u32_types(account);
  EXPECT_EQ(std::string(of_server_api.account, ann.size()), ann);
}

TEST(AccountAdapter, CopiesTheTextThatAnAccountPointsTo) {
  const std::string too_long(70, 'a');
  const YufSdkAccount account = set_account_from_fields({too_long.c_str(), 0x10002, 3, 7, 8});
  EXPECT_EQ(account.account, std::string(64, 'a'));
  EXPECT_EQ(account.account_type, 0x10002u);
  EXPECT_EQ(account.plat_id, 3u);
  EXPECT_EQ(account.game_id, 7u);
  EXPECT_EQ(account.world_id, 8u);
  EXPECT_STREQ(set_account_from_fields({nullptr, 1, 3, 7, 8}).account, "");
}

TEST(AccountAdapter, FindsTheNumberOfAUinAccount) {
  uint32_t uin = 5;
  EXPECT_EQ(get_jw_uin(make_uin_account(4294967295, 7, 8), &uin), 0);
  EXPECT_EQ(uin, 4294967295u);

  struct Case {
    const char* text;
    uint16_t type;
    int32_t result;
    uint32_t uin;
  };
  for (const Case& c : {Case{" 12345x", 1, 0, 12345}, Case{"x", 1, -1, 0}, Case{"", 1, -1, 0},
                        Case{"4294967296", 1, -1, 0}, Case{"12345", 2, -1, 0}}) {
    EXPECT_EQ(
        get_jw_uin(set_account_from_buffer(c.text, strlen(c.text), c.type, 7, 3, 8, 0, 0), &uin),
        c.result)
        << c.text;
    EXPECT_EQ(uin, c.uin) << c.text;
  }
}

TEST(AccountAdapter, MakesAccountsForTheSdksOwnPackages) {
  const AccountRecord account = make_fake_account();
  EXPECT_EQ(strncmp(account.account_id_.account_, "fake-account-", 13), 0);
  EXPECT_EQ(account.account_id_.account_type_, 1015);
  EXPECT_EQ(strlen(make_fake_account(std::string(99, 'a').c_str()).account_id_.account_), 64u);
}

TEST(AccountAdapter, TellsPcClientsFromMobileOnes) {
  struct Case {
    uint8_t client_data_type;
    uint16_t plat_id;
    bool is_pc, is_mobile;
  };
  for (const Case& c : {Case{0, 2, true, false}, Case{0, 3, true, false}, Case{0, 1, false, true},
                        Case{1, 1, true, false}, Case{2, 5, false, true}, Case{2, 2, true, true}}) {
    auto settings = default_config();
    settings->channel_config_.client_data_type_ = c.client_data_type;
    set_config(settings);
    AccountRecord account{};
    account.plat_id_ = c.plat_id;
    EXPECT_EQ(is_pc_game_client(&account), c.is_pc) << c.client_data_type << " " << c.plat_id;
    EXPECT_EQ(is_mobile_game_client(&account), c.is_mobile)
        << c.client_data_type << " " << c.plat_id;
  }
  set_config(default_config());
  EXPECT_FALSE(is_pc_game_client(nullptr));
  EXPECT_TRUE(is_mobile_game_client(nullptr));
}

TEST(AccountAdapter, RepairsWhatTheConfigurationSays) {
  KytSdkFramework::set_game_id(42);
  AccountRecord account = set_account_from_buffer("a", 1, 1, 7, 1, 8, 0, 0);
  repair_account_type_if_need(&account);
  EXPECT_EQ(account.account_id_.account_type_, 6);
  auto settings = default_config();
  settings->base_config_.if_need_repair_anti_game_id_ = 0;
  set_config(settings);
  repair_game_id_if_need(&account);
  EXPECT_EQ(account.game_id_, 7u);
  set_config(default_config());
  repair_game_id_if_need(&account);
  EXPECT_EQ(account.game_id_, 42u);
  KytSdkFramework::set_game_id(0);
}

TEST(AccountAdapter, TakesTheWorldIdOfTheExtraSettings) {
  struct Case {
    const char* value;
    int32_t result;
    uint32_t world_id;
  };
  for (const Case& c : {Case{"-3", -1, 8}, Case{"  17th", 0, 17}, Case{"0", 0, 0}}) {
    const TempRoot root;
    std::ofstream(root.path() + "/kytsdk_extra_info.txt") << "world_id=" << c.value;
    KytSdkFramework::load_extra_cfg();
    AccountRecord account = make_uin_account(1, 7, 8);
    EXPECT_EQ(repair_world_id_if_need(&account), c.result) << c.value;
    EXPECT_EQ(account.world_id_, c.world_id) << c.value;
  }
}

}  // namespace
}  // namespace kyt_sdk_impl
