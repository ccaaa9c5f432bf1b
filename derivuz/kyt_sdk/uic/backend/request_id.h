// The names that requests for a check carry, for whoever traces one through the logs of
// both sides.
#pragma once

#include <cstdint>
#include <string>

#include "commlib/comm/protocol/account.ksb.h"

namespace kyt_sdk_impl {

// The local time now, as "20240131-235959".
std::string get_event_time();

// "10.0.0.1-ACCOUNT-SEQ-EVENT TIME-GAME-WORLD", cut to 126 characters.
std::string gen_request_id(const AccountRecord& account, uint32_t seq);

}  // namespace kyt_sdk_impl
