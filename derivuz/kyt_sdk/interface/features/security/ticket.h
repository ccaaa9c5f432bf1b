// Tickets (include/kyt_sdk/ticket.h), for the other ways into the library.
#pragma once

#include <cstdint>

#include "include/kyt_sdk/server_api.h"
#include "include/kyt_sdk/ticket.h"

namespace kyt_sdk_impl {

// 0 or kCallFailed.
int32_t init_ticket();

// 0, with an empty ticket while tickets are switched off, or kPluginRefused. Unlike the table's
// member, it leaves the ticket with the caller when only the backend's copy has failed.
int32_t get_ticket(const YufSdkAccount& player, YufSdkTicket* ticket);

}  // namespace kyt_sdk_impl
