// The event log (include/kyt_sdk/event_log.h), for the other ways into the library.
#pragma once

#include <cstdint>
#include <string_view>

#include "commlib/comm/protocol/account.ksb.h"
#include "include/kyt_sdk/event_log.h"

namespace kyt_sdk_impl {

// 0 or kCallFailed. The record is only logged.
int32_t kyt_sdk_wlax_init(const void* init_data = nullptr);

// The member of the table.
int32_t kyt_sdk_send_wlax(const WlaxEventInfo* event);

// An event of the server API, whose texts are cut where they are too long. 0 or kCallFailed.
int32_t report_game_event(const AccountRecord& account, std::string_view name,
                          std::string_view line);

}  // namespace kyt_sdk_impl
