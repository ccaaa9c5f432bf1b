// What a game tells the library about its players. These functions are members of the tables that
// games get: include/kyt_sdk/anti_cheat.h says what they do and return.
#pragma once

#include <cstdint>

#include "include/kyt_sdk/anti_cheat.h"

namespace kyt_sdk_impl {

// Activates the plugin that the next four functions need. Returns 0 or kCallFailed.
int32_t kyt_sdk_osa_init();
int32_t kyt_sdk_add_user_ex(KytSdkAddUserExInfo* player);
int32_t kyt_sdk_add_user_v1(KytSdkAddUserV1Info* player);
int32_t kyt_sdk_del_user(const KytSdkDelUserInfo* player);
int32_t kyt_sdk_tick_user(const KytSdkAddUserExInfo* player);

// This function needs another plugin, which kyt_sdk_gs_channel_init() activates (game_channel.h).
int32_t kyt_sdk_recv_data_from_client(KytSdkRecvDataInfo* packet);

}  // namespace kyt_sdk_impl
