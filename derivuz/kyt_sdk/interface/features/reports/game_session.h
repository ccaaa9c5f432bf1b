// Game sessions (include/kyt_sdk/game_session.h), for the other ways into the library.
#pragma once

#include <cstdint>

#include "include/kyt_sdk/game_session.h"

namespace kyt_sdk_impl {

// 0 or kCallFailed.
int32_t yuf_sdk_game_session_init();

// The member of the table.
int32_t yuf_sdk_report_session(const GameSessionInfo* report);

}  // namespace kyt_sdk_impl
