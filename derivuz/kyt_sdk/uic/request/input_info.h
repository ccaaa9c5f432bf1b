// The text check works with the records of module_text_check.h, which a processing module gets when
// it takes over the check. Here is what the library needs beside these records.
#pragma once

#include <cstring>

#include "commlib/comm/protocol/account.ksb.h"
#include "include/kyt_sdk/module_text_check.h"

namespace kyt_sdk_impl {

// Words with a level below a text's door level don't count. This is the highest door level, except
// for kReportOnlyDoorLevel: with that one, the text is only reported to the backend.
inline constexpr uint32_t kHighestDoorLevel = 10;

// The labels of verdicts that the library gives. The backend has others, too.
inline constexpr uint32_t kLabelClean = 100;
inline constexpr uint32_t kLabelDirty = 100007;

// Returns who wrote an input. The input has the members of the account among its own.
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
