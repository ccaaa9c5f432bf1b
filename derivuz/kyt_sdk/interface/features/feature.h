// What the features in these folders share. Each has a getter, which activates a plugin and returns
// a table of functions. The functions check the game's record, and hand it to the plugin.
#pragma once

#include <cstdint>

#include "derivuz/kyt_sdk/base/account/account_adapter.h"
#include "derivuz/kyt_sdk/base/bounded_text.h"
#include "derivuz/kyt_sdk/base/log/log.h"
#include "derivuz/kyt_sdk/framework/plugin/plugin_calls.h"
#include "derivuz/kyt_sdk/interface/at_edge.h"
#include "derivuz/kyt_sdk/interface/feature_activation.h"

namespace kyt_sdk_impl {

// What the functions of game sessions, tickets, safe mode, sensitive operations, light features and
// pbc return if the plugin fails. Those of the other features return kCallFailed.
inline constexpr int32_t kPluginRefused = 2;

}  // namespace kyt_sdk_impl
