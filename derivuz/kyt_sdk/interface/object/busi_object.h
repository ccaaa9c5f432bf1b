// Connects the plugins with the game's busi object, which is the one that the game gives to
// Initialize() (include/kyt_sdk/antibot_interface.h). Keeps the ids by which that object knows the
// players.
#pragma once

#include <cstdint>

#include "derivuz/kyt_sdk/interface/object/user_status_mgr.h"
#include "include/kyt_sdk/antibot_interface.h"

namespace kyt_sdk_impl {

// Sets the object that gets the clients' data and the punishments.
void set_busi_object(IAntibotBusi* busi);

// Makes the cache of players if there is none yet, and activates the plugins. Returns 0, or the
// result of the first step that failed. After a failure, it may be called again.
int32_t InitializeCommon();

// Returns the cache of players, or null before InitializeCommon() has made it. The cache is never
// destroyed.
AntibotUserStatusMgr* user_status();

}  // namespace kyt_sdk_impl
