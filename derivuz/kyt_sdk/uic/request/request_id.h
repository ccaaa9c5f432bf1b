// Each request for a check has an id, by which an operator finds it in the logs of the library and
// of the backend.
#pragma once

#include <cstdint>

#include "commlib/comm/protocol/account.ksb.h"

namespace kyt_sdk_impl {

// Returns the local time now, as "20240131-235959". The text is good until this thread calls
// get_event_time() or gen_request_id() again.
const char* get_event_time();

// Writes "10.0.0.1-ACCOUNT-SEQ-EVENT TIME-GAME-WORLD" into `id`, cut to 126 characters.
void gen_request_id(const AccountRecord& account, uint32_t seq, char (&id)[128]);

}  // namespace kyt_sdk_impl
