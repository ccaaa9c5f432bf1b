// The packets that wait for their clients until the game fetches them.
//
//   channel plugin ──▶ yuf_sdk_server_send_data_to_client() ──▶ anti-cheat pipe
//   the game's list ◀── yuf_sdk_server_get_packet() ◀─────────────────┘
//
// Any thread may do either at any time.
#pragma once

#include <cstdint>

#include "include/kyt_sdk/anti_cheat.h"
#include "include/kyt_sdk/server_api.h"

namespace kyt_sdk_impl {

// Stands where other games have their callback. 0, or 2 when the packet is dropped.
int32_t yuf_sdk_server_send_data_to_client(const KytSdkAntiSendDataInfo* packet);

// Moves the oldest packets into the list. What they don't fill stays as it was.
void yuf_sdk_server_get_packet(YufSdkServerPacketList* list);

}  // namespace kyt_sdk_impl
