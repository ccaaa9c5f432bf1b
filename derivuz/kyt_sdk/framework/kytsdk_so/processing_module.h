// A processing module is a library that the backend provides while the game runs. It takes
// over a feature from the plugin, which asks it first:
//
//   if (const auto answer = KytSdkSoMgr::proc_client_msg(kTextCheckModule, message)) return
//   *answer;
//
// Nothing loads modules yet, so none ever answers.
#pragma once

#include <cstdint>
#include <optional>

#include "derivuz/kyt_sdk/framework/plugin/plugin.h"

namespace kyt_sdk_impl {

enum KytSdkModuleId : uint32_t {
  kTextCheckModule = 1,
  kPbcModule = 2,
  kLightFeatureModule = 3,
  kUserProfileModule = 4,
};

namespace KytSdkSoMgr {

// What the module answered; nothing when it isn't there.
using Answer = std::optional<int32_t>;

inline Answer proc_init(KytSdkModuleId, void* /*argument*/) { return {}; }
inline Answer proc_client_msg(KytSdkModuleId, void* /*message*/) { return {}; }
inline Answer proc_server_msg(KytSdkModuleId, const ServerMsgFrame& /*message*/) { return {}; }
inline Answer proc_finish(KytSdkModuleId) { return {}; }

}  // namespace KytSdkSoMgr
}  // namespace kyt_sdk_impl
