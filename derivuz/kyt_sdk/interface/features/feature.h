// What the features of these rooms have in common. Each is a getter that activates a plugin and
// returns a table, and functions that check the game's record and hand it to that plugin.
#pragma once

#include <cstdint>

#include "derivuz/kyt_sdk/base/account/account_adapter.h"
#include "derivuz/kyt_sdk/base/bounded_text.h"
#include "derivuz/kyt_sdk/base/log/log.h"
#include "derivuz/kyt_sdk/framework/plugin/plugin_calls.h"
#include "derivuz/kyt_sdk/interface/at_edge.h"
#include "derivuz/kyt_sdk/interface/feature_activation.h"

namespace kyt_sdk_impl {

// Sessions, tickets, safe mode, sensitive operations, light features and pbc answer this where
// others say kCallFailed.
inline constexpr int32_t kPluginRefused = 2;

}  // namespace kyt_sdk_impl
