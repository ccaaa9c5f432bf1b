// Packets for players' clients wait in a pipe until the game fetches them.
//
//   channel plugin ──▶ yuf_sdk_server_send_data_to_client() ──▶ anti-cheat pipe
//   the game's list ◀── yuf_sdk_server_get_packet() ◀─────────────────┘
//
// Any thread may call these functions at any time.
#pragma once

#include <cstdint>

#include "include/kyt_sdk/anti_cheat.h"
#include "include/kyt_sdk/server_api.h"

namespace kyt_sdk_impl {

// The callback for packets, which other games give themselves. Puts the packet into the pipe.
// Returns 0, or 2 if the packet is dropped: it is too long, or the pipe is full.
int32_t yuf_sdk_server_send_data_to_client(const KytSdkAntiSendDataInfo* packet);

// Moves the oldest packets into the list, as many as it can hold. The list has 200 KB, so only the
// count and the bytes of the packets are written. All other bytes stay as they were.
void yuf_sdk_server_get_packet(YufSdkServerPacketList* list);

}  // namespace kyt_sdk_impl
