// What every anti-cheat table needs to be running, whatever it looks like.
#pragma once

#include "include/kyt_sdk/anti_cheat.h"

namespace kyt_sdk_impl {

// Opens the game's channel and the reports of who is online. Whether both stand. The log has the
// game's own `callback`, behind `send_data_to_client`, and `function`, the export that asks.
bool init_anti_cheat(int32_t (*send_data_to_client)(const KytSdkAntiSendDataInfo* packet),
                     const void* callback, const char* function);

// The table of kyt_sdk_get_anti_interf(), or null.
const KytSdkAntiInterf* kyt_sdk_anti_init(const KytSdkAntiInitInfo* callbacks);

}  // namespace kyt_sdk_impl
