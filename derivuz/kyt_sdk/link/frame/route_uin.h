#pragma once

#include <cstdint>

#include "commlib/comm/protocol/account.ksb.h"

namespace kyt_sdk_impl {

// Returns the number that picks a player's connection. It is always the same for the same account,
// account type and game. A player without an account gets a random one.
uint32_t route_uin(const AccountRecord& account);

}  // namespace kyt_sdk_impl
