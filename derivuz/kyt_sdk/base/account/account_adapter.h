// KytSdkAccountAdapter converts the accounts by which games name their players into the
// AccountRecord that the library works with, and back.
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
  kAccountOpenidEx = 601,  // from kyt_sdk_get_anti_interf_v3_ex()
  kAccountOfSdk = 1015,    // the library's own, for packages that concern no player
};

namespace KytSdkAccountAdapter {

// ---- From a game's record to the library's

// Fills the record of a player whom the game names by an openid. The account type follows from the
// length of the openid. Only the lowest byte of `plat_id` counts. The mobile platforms 0, 1 and 12
// are kept; any other one becomes 0, also that of a PC. Returns 0, -1 if the openid is too long, -2
// if there is none, or -3 if it holds a NUL. After a failure the record is unchanged.
int32_t set_account(const KytSdkOpenid& openid, uint32_t game_id, uint32_t plat_id,
                    uint32_t world_id, uint64_t role_id, AccountRecord* account);

// Does the same for kyt_sdk_get_anti_interf_v3_ex(), but the account type is kAccountOpenidEx, and
// each platform is kept.
int32_t set_account_ex(const KytSdkOpenid& openid, uint32_t game_id, uint32_t plat_id,
                       uint32_t world_id, uint64_t role_id, AccountRecord* account);

// These functions cut a text to the 64 characters that a record holds.
AccountRecord set_account_from_buffer(const char* text, size_t length, uint16_t account_type,
                                      uint32_t game_id, uint16_t plat_id, uint32_t world_id,
                                      uint32_t channel_id, uint64_t role_id);
AccountRecord set_server_account(const YufSdkAccount& account);  // from the server API's record
AccountRecord make_uin_account(uint32_t uin, uint32_t game_id, uint32_t world_id);

// KytSdkAccount, the record of the C headers, has the same layout as AccountRecord. A text that has
// no NUL at its end loses its last character.
inline AccountRecord from_public(const KytSdkAccount& account) {
  auto record = std::bit_cast<AccountRecord>(account);
  record.account_id_.account_[sizeof(account.account_) - 1] = '\0';
  return record;
}

// ---- From the library's record to a game's

inline KytSdkAccount to_public(const AccountRecord& account) {
  auto given = std::bit_cast<KytSdkAccount>(account);
  // Received records are used again, so remains of another player's name may stand behind the text.
  const size_t length = strnlen(given.account_, sizeof(given.account_) - 1);
  memset(given.account_ + length, 0, sizeof(given.account_) - length);
  return given;
}

YufSdkAccount set_account_u32_types(const AccountRecord& account);  // to the server API's record

// ---- Others

// Converts the server API's older record, which points to its text, into the newer one. Null counts
// as an empty text.
YufSdkAccount set_account_from_fields(const YufSdkAccountV1& fields);

// Makes an account for packages of the library itself. A random number follows the name, so that
// the packages spread over the connections.
AccountRecord make_fake_account(const char* name = "fake-account");

// Gets the number of a uin account from its text. Returns 0, or -1 if the account has another type
// or no number: then `*uin` is 0.
int32_t get_jw_uin(const AccountRecord& account, uint32_t* uin);

// Whether the player's client runs on a PC, or on a mobile device. The platform decides, unless the
// configuration says that all clients are of one kind. If it says that all are mobile, a player on
// a PC's platform counts as both. Null counts as an empty account.
bool is_pc_game_client(const AccountRecord* account);
bool is_mobile_game_client(const AccountRecord* account);

// These two put the library's game id into the account if the configuration asks for it: the first
// one in calls of anti-cheat and pbc, the second one in calls that check texts.
void repair_game_id_if_need(AccountRecord* account, const Config& settings = *config());
void repair_uic_game_id_if_need(AccountRecord* account);

// Derives the type of a mobile client's account from the length of its text if the configuration
// asks for it. So far the library doesn't call this function: the setting has no effect.
void repair_account_type_if_need(AccountRecord* account);

// Puts the operator's "world_id" (see extra_config.h) into the account, if there is one. Returns 0,
// or -1 if it is negative: then the account is unchanged.
int32_t repair_world_id_if_need(AccountRecord* account);

// Returns the player with the ids by which the backend knows this game and this world.
inline AccountRecord repaired(const KytSdkAccount& given, const Config& settings = *config()) {
  AccountRecord account = from_public(given);
  repair_game_id_if_need(&account, settings);
  repair_world_id_if_need(&account);
  return account;
}

}  // namespace KytSdkAccountAdapter
}  // namespace kyt_sdk_impl
