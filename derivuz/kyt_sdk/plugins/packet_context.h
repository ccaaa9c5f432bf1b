// What holds for a client's packet on all of its road: whose it is, and the settings that were in
// force when it came.
#pragma once

#include "derivuz/kyt_sdk/config/kyt_sdk_conf.ksb.h"
#include "derivuz/kyt_sdk/protocol/account.ksb.h"

namespace kyt_sdk_impl {

struct PacketContext {
  const AccountRecord& account;
  const Config& settings;
};

}  // namespace kyt_sdk_impl
