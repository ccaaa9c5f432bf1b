// The user-control plugin gets the backend's orders to punish players. This file passes them on to
// the game's callback.
#pragma once

#include <cstdint>

#include "include/kyt_sdk/punishment.h"

namespace kyt_sdk_impl {

// Keeps the callback, and activates the plugin. Returns 0, kInvalidCall without a callback, or
// kCallFailed. After a success, the callback of a further call is ignored.
int32_t kyt_sdk_punish_init(const KytSdkPunishInitInfo* callbacks);

}  // namespace kyt_sdk_impl
