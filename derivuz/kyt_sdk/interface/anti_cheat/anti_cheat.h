// What every anti-cheat table needs to be running, whatever it looks like.
#pragma once

#include "include/kyt_sdk/anti_cheat.h"

namespace kyt_sdk_impl {

// Starts the way of packets to the clients, and the reports of who is online. False when one of
// them can't start. The last two are for the log: the game's own callback, which
// `send_data_to_client` may only wrap, and the export that asks.
bool init_anti_cheat(int32_t (*send_data_to_client)(const KytSdkAntiSendDataInfo* packet),
                     const void* callback, const char* function);

// The table of kyt_sdk_get_anti_interf(), or null.
const KytSdkAntiInterf* kyt_sdk_anti_init(const KytSdkAntiInitInfo* callbacks);

}  // namespace kyt_sdk_impl
