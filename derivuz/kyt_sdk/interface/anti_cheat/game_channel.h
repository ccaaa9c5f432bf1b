// The game's channel to its clients: what the plugins have for a player's client goes to the
// callback that the game gave first.
#pragma once

#include <cstdint>

#include "derivuz/kyt_sdk/framework/plugin/client_sending.h"
#include "include/kyt_sdk/anti_cheat.h"

namespace kyt_sdk_impl {

using SendToGame = int32_t (*)(const KytSdkAntiSendDataInfo* packet);

// 0, kInvalidCall without a callback, or kCallFailed. Once it has succeeded, further calls
// change nothing.
int32_t kyt_sdk_gs_channel_init(SendToGame send_data_to_client);

// 0, kInvalidCall, or kCallFailed when the game has no callback or its callback failed.
int32_t send_anti_data_to_client(ClientData* data);

}  // namespace kyt_sdk_impl
