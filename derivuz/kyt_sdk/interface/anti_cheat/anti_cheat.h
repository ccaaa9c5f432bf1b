// Starts the anti-cheat feature, for the getters of all its tables.
#pragma once

#include "include/kyt_sdk/anti_cheat.h"

namespace kyt_sdk_impl {

// Activates the plugins for the packets of the clients, and for the reports of who is online.
// Returns false if one of them can't be activated.
//
// The last two arguments are only logged: the address of the game's callback, and the name that the
// getter has in the log. The getters of anti_cheat_versions.cpp don't give the game's callback
// itself as `send_data_to_client`, but a function that calls it with the record of that version.
bool init_anti_cheat(int32_t (*send_data_to_client)(const KytSdkAntiSendDataInfo* packet),
                     const void* game_callback, const char* function);

// Returns the table of kyt_sdk_get_anti_interf(), or null if the feature can't start.
const KytSdkAntiInterf* kyt_sdk_anti_init(const KytSdkAntiInitInfo* callbacks);

}  // namespace kyt_sdk_impl
