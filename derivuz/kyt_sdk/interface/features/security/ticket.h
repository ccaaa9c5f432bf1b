// Tickets (include/kyt_sdk/ticket.h), as the server API uses them.
#pragma once

#include <cstdint>

#include "include/kyt_sdk/server_api.h"
#include "include/kyt_sdk/ticket.h"

namespace kyt_sdk_impl {

// Activates the plugin. Returns 0 or kCallFailed.
int32_t init_ticket();

// Returns 0 or kPluginRefused. While the settings have closed tickets, it returns 0 and an empty
// ticket. If there is a ticket, but the backend's copy can't be sent, it returns kPluginRefused and
// the ticket. The table's get_ticket, which calls this function, empties the ticket in that case.
int32_t get_ticket(const YufSdkAccount& player, YufSdkTicket* ticket);

}  // namespace kyt_sdk_impl
