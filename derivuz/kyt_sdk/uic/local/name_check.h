// The names that players choose are checked at once, by the game's vocabulary.
#pragma once

#include <cstdint>

#include "derivuz/kyt_sdk/uic/engine/uic_engine_mgr.h"
#include "derivuz/kyt_sdk/uic/request/input_info.h"

namespace kyt_sdk_impl {

// 0 with the verdict in the record, -1 without a name, or why the engine couldn't judge it.
int32_t handle_user_name_info(const UicEngineMgr& engine, KytSdkUicNameCheckInfo* name);

}  // namespace kyt_sdk_impl
