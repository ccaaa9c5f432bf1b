// The event log (include/kyt_sdk/event_log.h), as the server API and other languages use it.
#pragma once

#include <cstdint>
#include <string_view>

#include "commlib/comm/protocol/account.ksb.h"
#include "include/kyt_sdk/event_log.h"

namespace kyt_sdk_impl {

// Returns 0 or kCallFailed. The address `init_data` is only logged.
int32_t kyt_sdk_wlax_init(const void* init_data = nullptr);

// The table's send_wlax.
int32_t kyt_sdk_send_wlax(const WlaxEventInfo* event);

// Sends an event of the server API. Texts that are too long are cut. Returns 0 or kCallFailed.
int32_t report_game_event(const AccountRecord& account, std::string_view name,
                          std::string_view line);

}  // namespace kyt_sdk_impl
