// The text check works with the records that a module would get in its place. Here is what the
// library needs beside them.
#pragma once

#include <cstring>

#include "commlib/comm/protocol/account.ksb.h"
#include "include/kyt_sdk/module_text_check.h"

namespace kyt_sdk_impl {

// Door levels go up to this one, but for kReportOnlyDoorLevel.
inline constexpr uint32_t kHighestDoorLevel = 10;

// The player of an input, whom its record names member by member.
inline AccountRecord account_of(const KytSdkUicInputInfo& input) {
  AccountRecord account{};
  memcpy(account.account_id_.account_, input.account_, sizeof(input.account_) - 1);
  account.account_id_.account_type_ = input.account_type_;
  account.plat_id_ = input.plat_id_;
  account.game_id_ = input.game_id_;
  account.world_id_ = input.world_id_;
  account.channel_id_ = input.channel_id_;
  account.role_id_ = input.role_id_;
  return account;
}

inline void set_account(const AccountRecord& account, KytSdkUicInputInfo* input) {
  memcpy(input->account_, account.account_id_.account_, sizeof(input->account_) - 1);
  input->account_type_ = account.account_id_.account_type_;
  input->plat_id_ = account.plat_id_;
  input->game_id_ = account.game_id_;
  input->world_id_ = account.world_id_;
  input->channel_id_ = account.channel_id_;
  input->role_id_ = account.role_id_;
}

}  // namespace kyt_sdk_impl
