// The way from the plugins to the game's busi object, and the players that it knows.
#pragma once

#include <cstdint>

#include "derivuz/kyt_sdk/interface/object/user_status_mgr.h"
#include "include/kyt_sdk/antibot_interface.h"

namespace kyt_sdk_impl {

// From now on, data and punishments go to this one.
void set_busi_object(IAntibotBusi* busi);

// Makes the cache of players, unless it stands, and activates the features. 0, or the result of the
// first step that failed; it may be tried again.
int32_t InitializeCommon();

// Null until InitializeCommon() has made it. It is never destroyed.
AntibotUserStatusMgr* user_status();

}  // namespace kyt_sdk_impl
