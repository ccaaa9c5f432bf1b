// KytSdkAccountAdapter: from the ways in which games name their players to the one that
// the SDK works with, and back.
//
//   AccountRecord account;
//   if (KytSdkAccountAdapter::set_account(add_info.openid, get_game_id(), plat_id, world_id,
//                                         role_id, &account) != 0) return 1;
//   KytSdkAccountAdapter::repair_game_id_if_need(&account);
#pragma once

#include <bit>
#include <cstddef>
#include <cstdint>
#include <cstring>

#include "commlib/comm/protocol/account.ksb.h"
#include "derivuz/kyt_sdk/base/settings/configuration.h"
#include "include/kyt_sdk/player.h"

struct YufSdkAccount;  // of include/kyt_sdk/server_api.h
struct YufSdkAccountV1;

namespace kyt_sdk_impl {

enum AccountType : uint16_t {
  kAccountUin = 1,  // the text is a number
  kAccountOpenid32 = 2,
  kAccountOpenid28 = 4,
  kAccountOpenid = 6,      // of any other length
  kAccountOpenidEx = 601,  // from the extended interface
  kAccountOfSdk = 1015,    // for packages that concern no player
};

namespace KytSdkAccountAdapter {

// The type follows from the length of the openid; a platform that is not known becomes 0.
// -1 for an openid that is too long, -2 for none, -3 for one that holds a NUL: the record
// then stays as it was.
int32_t set_account(const KytSdkOpenid& openid, uint32_t game_id, uint32_t plat_id,
                    uint32_t world_id, uint64_t role_id, AccountRecord* account);

// The same for the extended interface, whose accounts have a type of their own and keep
// their platform.
int32_t set_account_ex(const KytSdkOpenid& openid, uint32_t game_id, uint32_t plat_id,
                       uint32_t world_id, uint64_t role_id, AccountRecord* account);

// Texts are cut to the 64 characters that a record holds.
AccountRecord set_account_from_buffer(const char* text, size_t length, uint16_t account_type,
                                      uint32_t game_id, uint16_t plat_id, uint32_t world_id,
                                      uint32_t channel_id, uint64_t role_id);
AccountRecord set_server_account(const YufSdkAccount& account);
AccountRecord make_uin_account(uint32_t uin, uint32_t game_id, uint32_t world_id);

// The records of the C headers have the same layout, and no more. A text that fills its field is
// cut.
inline AccountRecord from_public(const KytSdkAccount& account) {
  auto record = std::bit_cast<AccountRecord>(account);
  record.account_id_.account_[sizeof(account.account_) - 1] = '\0';
  return record;
}
inline KytSdkAccount to_public(const AccountRecord& account) {
  auto given = std::bit_cast<KytSdkAccount>(account);
  // Received records are used again, so remains of another player's name may stand behind the text.
  const size_t length = strnlen(given.account_, sizeof(given.account_) - 1);
  memset(given.account_ + length, 0, sizeof(given.account_) - length);
  return given;
}

// An account of the SDK's own: the name, and a number that spreads its packages.
AccountRecord make_fake_account(const char* name = "fake-account");

// The server API's record. A missing text is an empty one.
YufSdkAccount set_account_u32_types(const AccountRecord& account);
YufSdkAccount set_account_from_fields(const YufSdkAccountV1& fields);

// The number that a uin account stands for. -1, and 0 in `*uin`, for any other account.
int32_t get_jw_uin(const AccountRecord& account, uint32_t* uin);

// The platform tells, unless the configuration says which kind all clients are. With mobile
// ones only, a player on a PC platform counts as both. Null counts as an empty account.
bool is_pc_game_client(const AccountRecord* account);
bool is_mobile_game_client(const AccountRecord* account);

// Where the configuration asks for it, the SDK's game id takes the place of the account's:
// in calls that concern anti-cheat, and in those that check texts.
void repair_game_id_if_need(AccountRecord* account, const Config& settings = *config());
void repair_uic_game_id_if_need(AccountRecord* account);

// Where it asks for it, a mobile client's type follows from the length of its text. No call of a
// game does this.
void repair_account_type_if_need(AccountRecord* account);

// The operator's "world_id" (extra_config.h), if there is one, takes the place of the
// account's. -1, and no change, when it is negative.
int32_t repair_world_id_if_need(AccountRecord* account);

// The player under the ids by which the backend knows this game and this world.
inline AccountRecord repaired(const KytSdkAccount& given, const Config& settings = *config()) {
  AccountRecord account = from_public(given);
  repair_game_id_if_need(&account, settings);
  repair_world_id_if_need(&account);
  return account;
}

}  // namespace KytSdkAccountAdapter
}  // namespace kyt_sdk_impl
