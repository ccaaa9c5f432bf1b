// The callback package: a few words about a pending request that travel with it as JSON, and come
// back with the reply.
//
//   {"seq_":12,"channel_id_":0,"account_type_":1,"account_":"abc"}
#pragma once

#include <cstdint>
#include <optional>
#include <string_view>

#include "commlib/comm/protocol/account.ksb.h"

namespace kyt_sdk_impl {

struct SrcPkgCallback {
  SrcPkgCallback() = default;
  SrcPkgCallback(const AccountRecord& account, uint32_t seq);

  // Whether it was made for this player.
  bool names(const AccountId& player) const;

  uint32_t seq_ = 0;
  uint32_t channel_id_ = 0;
  uint32_t account_type_ = 0;
  char account_[64] = {};  // its first 63 characters

  bool operator==(const SrcPkgCallback&) const = default;
};

// It always fits.
void src_pkg_callback_pack(const SrcPkgCallback& package, char (&json)[512]);

// Nothing for a text that is no JSON object. What is missing in it, or of another type, is
// left at 0 or empty.
std::optional<SrcPkgCallback> src_pkg_callback_unpack(std::string_view json);

}  // namespace kyt_sdk_impl
