// Gives the game the data that plugins have for a player's client.
#pragma once

#include <cstdint>

#include "derivuz/kyt_sdk/framework/plugin/client_sending.h"
#include "include/kyt_sdk/anti_cheat.h"

namespace kyt_sdk_impl {

using SendToGame = int32_t (*)(const KytSdkAntiSendDataInfo* packet);

// Keeps the callback, and activates the plugins for the packets of the clients. Returns 0,
// kInvalidCall if the callback is null, or kCallFailed. After a success, the callback of a further
// call is ignored. For `at_once`, see set_client_callback().
int32_t kyt_sdk_gs_channel_init(SendToGame send_data_to_client, bool at_once = false);

// Calls the game's callback with the data. Returns 0, kInvalidCall if `data` is null, or
// kCallFailed if there is no callback or the callback has not returned 0.
int32_t send_anti_data_to_client(ClientData* data);

}  // namespace kyt_sdk_impl
