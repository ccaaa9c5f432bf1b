// Game sessions (include/kyt_sdk/game_session.h), as the server API uses them.
#pragma once

#include <cstdint>

#include "include/kyt_sdk/game_session.h"

namespace kyt_sdk_impl {

// Returns 0 or kCallFailed.
int32_t yuf_sdk_game_session_init();

// The table's report_session.
int32_t yuf_sdk_report_session(const GameSessionInfo* report);

}  // namespace kyt_sdk_impl
