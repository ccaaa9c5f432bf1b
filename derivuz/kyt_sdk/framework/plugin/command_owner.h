// Tells which plugin gets a frame from the backend.
#pragma once

#include <cstdint>

#include "commlib/comm/frame/app_frame.h"

namespace kyt_sdk_impl {

inline constexpr int32_t kNoPlugin = -2;

// Returns the number of the plugin that handles the frame's command, or kNoPlugin.
int32_t get_plugin_id(const Comm_App_Frame& frame);

}  // namespace kyt_sdk_impl
