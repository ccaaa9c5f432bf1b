// The names that players choose are checked at once, by the game's vocabulary.
#pragma once

#include <cstdint>

#include "derivuz/kyt_sdk/uic/engine/uic_engine_mgr.h"
#include "derivuz/kyt_sdk/uic/request/input_info.h"

namespace kyt_sdk_impl {

// Puts the verdict into the record. Returns 0, -1 if the record's `msg_` is null, or the code of
// UicEngineMgr if the engine couldn't judge the name.
int32_t handle_user_name_info(const UicEngineMgr& engine, KytSdkUicNameCheckInfo* name);

}  // namespace kyt_sdk_impl
