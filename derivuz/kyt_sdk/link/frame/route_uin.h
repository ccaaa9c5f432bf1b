#pragma once

#include <cstdint>

#include "commlib/comm/protocol/account.ksb.h"

namespace kyt_sdk_impl {

// The number that picks a player's connection: the same for the same account, game and
// account type. A player without an account gets any.
uint32_t route_uin(const AccountRecord& account);

}  // namespace kyt_sdk_impl
