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

  // Returns whether the package was made for this player.
  bool names(const AccountId& player) const;

  uint32_t seq_ = 0;
  uint32_t channel_id_ = 0;
  uint32_t account_type_ = 0;
  char account_[64] = {};  // the first 63 characters of the account

  bool operator==(const SrcPkgCallback&) const = default;
};

// Writes the package as JSON, which always fits.
void src_pkg_callback_pack(const SrcPkgCallback& package, char (&json)[512]);

// Returns nothing if the text is no JSON object. A member that is missing in it, or has another
// type, is 0 or empty.
std::optional<SrcPkgCallback> src_pkg_callback_unpack(std::string_view json);

}  // namespace kyt_sdk_impl
