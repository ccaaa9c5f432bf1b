// The names that requests for a check carry, for whoever traces one through the logs of
// both sides.
#pragma once

#include <cstdint>

#include "commlib/comm/protocol/account.ksb.h"

namespace kyt_sdk_impl {

// The local time now, as "20240131-235959". Good until this thread asks again, or for an id.
const char* get_event_time();

// "10.0.0.1-ACCOUNT-SEQ-EVENT TIME-GAME-WORLD", cut to 126 characters.
void gen_request_id(const AccountRecord& account, uint32_t seq, char (&id)[128]);

}  // namespace kyt_sdk_impl
