#include "derivuz/kyt_sdk/base/account/account_adapter.h"

#include <algorithm>
#include <charconv>
#include <cinttypes>
#include <cstdio>
#include <cstring>

#include "commlib/qollib/text/bounded_copy.h"
#include "commlib/qollib/text/decimal.h"
#include "commlib/qollib/text/text.h"
#include "derivuz/kyt_sdk/base/log/log.h"
#include "derivuz/kyt_sdk/base/pc_platform.h"
#include "derivuz/kyt_sdk/base/process/random.h"
#include "derivuz/kyt_sdk/base/sdk_state.h"
#include "derivuz/kyt_sdk/base/settings/extra_config.h"
#include "derivuz/kyt_sdk/base/statistics/reporter.h"
#include "include/kyt_sdk/server_api.h"

namespace kyt_sdk_impl::KytSdkAccountAdapter {
namespace {

using KytSdkFramework::get_game_id;

constexpr size_t kMostText = sizeof(AccountId::account_) - 1;

enum ClientDataType : uint8_t { kAllArePc = 1, kAllAreMobile = 2 };

AccountType type_of_openid(size_t length) {
  switch (length) {
    case 28:
      return kAccountOpenid28;
    case 32:
      return kAccountOpenid32;
    default:
      return kAccountOpenid;
  }
}

uint16_t known_platform(uint8_t plat_id) {
  if (plat_id == 0 || plat_id == 1 || plat_id == 12) return plat_id;
  count(KytSdkStatId::kUnknownPlatform, std::min<uint32_t>(plat_id, 99));
  return 0;
}

int32_t check_openid(const KytSdkOpenid& openid) {
  if (openid.openid_len > kMostText) return -1;
  if (!openid.openid) return -2;
  if (!memchr(openid.openid, '\0', openid.openid_len)) return 0;
  // The account isn't valid, but log readers know the line by this text.
  SDK_LOG_LIMITED(kLogError, "valid account: %s, openid_len: %hu", openid.openid,
                  openid.openid_len);
  return -3;
}

}  // namespace

int32_t set_account(const KytSdkOpenid& openid, uint32_t game_id, uint32_t plat_id,
                    uint32_t world_id, uint64_t role_id, AccountRecord* account) {
  const int32_t result = set_account_ex(openid, game_id, plat_id, world_id, role_id, account);
  if (result != 0) return result;
  account->account_id_.account_type_ = type_of_openid(openid.openid_len);
  account->plat_id_ = known_platform(account->plat_id_);
  return 0;
}

int32_t set_account_ex(const KytSdkOpenid& openid, uint32_t game_id, uint32_t plat_id,
                       uint32_t world_id, uint64_t role_id, AccountRecord* account) {
  if (const int32_t result = check_openid(openid); result != 0) return result;
  const auto platform = static_cast<uint8_t>(plat_id);
  *account = set_account_from_buffer(openid.openid, openid.openid_len, kAccountOpenidEx, game_id,
                                     platform, world_id, 0, role_id);
  SDK_LOG(kLogInfo, "game_id: %u, openid: %s, plat_id: %hu, world_id: %u, role_id: %" PRIu64,
          game_id, account->account_id_.account_, platform, world_id, role_id);
  return 0;
}

AccountRecord set_account_from_buffer(const char* text, size_t length, uint16_t account_type,
                                      uint32_t game_id, uint16_t plat_id, uint32_t world_id,
                                      uint32_t channel_id, uint64_t role_id) {
  AccountRecord account{};
  if (text) memcpy(account.account_id_.account_, text, std::min(length, kMostText));
  account.account_id_.account_type_ = account_type;
  account.game_id_ = game_id;
  account.plat_id_ = plat_id;
  account.world_id_ = world_id;
  account.channel_id_ = channel_id;
  account.role_id_ = role_id;
  return account;
}

AccountRecord set_server_account(const YufSdkAccount& account) {
  return set_account_from_buffer(account.account, kMostText, account.account_type, account.game_id,
                                 account.plat_id, account.world_id, 0, 0);
}

AccountRecord make_uin_account(uint32_t uin, uint32_t game_id, uint32_t world_id) {
  const std::string text = std::to_string(uin);
  return set_account_from_buffer(text.data(), text.size(), kAccountUin, game_id, kPcPlatform,
                                 world_id, 0, 0);
}

AccountRecord make_fake_account(const char* name) {
  char text[kMostText + 1];
  const int length = snprintf(text, sizeof(text), "%s-%u", name, kyt_sdk_random());
  return set_account_from_buffer(text, length, kAccountOfSdk, get_game_id(), kPcPlatform, 0, 0, 0);
}

YufSdkAccount set_account_u32_types(const AccountRecord& account) {
  YufSdkAccount result{};
  QOL_LIB::bounded_strcpy(result.account, account.account_id_.account_);
  result.account_type = account.account_id_.account_type_;
  result.plat_id = account.plat_id_;
  result.game_id = account.game_id_;
  result.world_id = account.world_id_;
  return result;
}

YufSdkAccount set_account_from_fields(const YufSdkAccountV1& fields) {
  YufSdkAccount result = {"", fields.account_type, fields.plat_id, fields.game_id, fields.world_id};
  if (fields.account) QOL_LIB::bounded_strcpy(result.account, fields.account);
  return result;
}

int32_t get_jw_uin(const AccountRecord& account, uint32_t* uin) {
  *uin = 0;
  if (account.account_id_.account_type_ != kAccountUin) {
    SDK_LOG_PLAYER_LIMITED(kLogError, account, "invalid account type, only support JW");
    return -1;
  }
  const char* const text = account.account_id_.account_;
  const char* const end = text + strnlen(text, kMostText);
  if (std::from_chars(QOL_LIB::skip_space(text), end, *uin).ec != std::errc()) {
    SDK_LOG_PLAYER_LIMITED(kLogError, account, "fail to get uin, ret: -1");
    return -1;
  }
  return 0;
}

bool is_pc_game_client(const AccountRecord* account) {
  constexpr AccountRecord kNobody{};
  if (!account) account = &kNobody;
  const uint8_t type = KytSdkFramework::get_client_data_type();
  SDK_LOG_PLAYER(kLogTrace, *account, "cfg client data type: %hu", type);
  return type == kAllArePc || is_pc_platform(account->plat_id_);
}

bool is_mobile_game_client(const AccountRecord* account) {
  return KytSdkFramework::get_client_data_type() == kAllAreMobile || !is_pc_game_client(account);
}

void repair_game_id_if_need(AccountRecord* account, const Config& settings) {
  if (settings.base_config_.if_need_repair_anti_game_id_) account->game_id_ = get_game_id();
}

void repair_uic_game_id_if_need(AccountRecord* account) {
  if (KytSdkFramework::if_need_repair_uic_game_id()) account->game_id_ = get_game_id();
}

void repair_account_type_if_need(AccountRecord* account) {
  if (!is_mobile_game_client(account) || !KytSdkFramework::get_is_repair_account_type()) return;
  const AccountType type = type_of_openid(strnlen(account->account_id_.account_, kMostText));
  account->account_id_.account_type_ = type;
  SDK_LOG_PLAYER(kLogDebug, *account, "repair openid type: %hu", type);
}

int32_t repair_world_id_if_need(AccountRecord* account) {
  const std::string text = KytSdkFramework::get_extra_cfg_value("world_id");
  if (text.empty()) return 0;
  const int32_t world_id = QOL_LIB::str_to_int(text.c_str());
  if (world_id < 0) {
    SDK_LOG_LIMITED(kLogError, "get negative world id:%d", world_id);
    return -1;
  }
  account->world_id_ = world_id;
  return 0;
}

}  // namespace kyt_sdk_impl::KytSdkAccountAdapter
