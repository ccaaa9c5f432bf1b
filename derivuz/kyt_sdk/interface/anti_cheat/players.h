// What a game tells about its players. Each function is a member of the tables that games get,
// so its answers are those of include/kyt_sdk/anti_cheat.h.
#pragma once

#include <cstdint>

#include "include/kyt_sdk/anti_cheat.h"

namespace kyt_sdk_impl {

// Activates what the others need but kyt_sdk_recv_data_from_client(), whose plugin comes with
// the game's channel. 0 or kCallFailed.
int32_t kyt_sdk_osa_init();

int32_t kyt_sdk_add_user_ex(KytSdkAddUserExInfo* player);
int32_t kyt_sdk_add_user_v1(KytSdkAddUserV1Info* player);
int32_t kyt_sdk_del_user(const KytSdkDelUserInfo* player);
int32_t kyt_sdk_tick_user(const KytSdkAddUserExInfo* player);
int32_t kyt_sdk_recv_data_from_client(KytSdkRecvDataInfo* packet);

}  // namespace kyt_sdk_impl
