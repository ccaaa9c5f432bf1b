// The punishments that the backend orders, on their way from the user-control plugin to the
// game's callback.
#pragma once

#include <cstdint>

#include "include/kyt_sdk/punishment.h"

namespace kyt_sdk_impl {

// 0, kInvalidCall without a callback, or kCallFailed. Once it has succeeded, further calls
// change nothing.
int32_t kyt_sdk_punish_init(const KytSdkPunishInitInfo* callbacks);

}  // namespace kyt_sdk_impl
