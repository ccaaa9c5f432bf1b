// A processing module is a library that the backend provides while the game runs. It takes over a
// feature from the plugin, which asks it first:
//
//   if (const auto answer = KytSdkSoMgr::proc_client_msg(kTextCheckModule, message))
//     return *answer;
//
// What a module is and may do stands in the public header, kyt_sdk/module.h.
#pragma once

#include <chrono>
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

// What the module answered; nothing when it isn't there, is being replaced, or threw.
using Answer = std::optional<int32_t>;

// The questions of the plugins, from any thread. Messages wait for nothing and take no lock.
//
// A module that comes later gets `argument` too, so it must stay good.
Answer proc_init(KytSdkModuleId module, void* argument);
Answer proc_client_msg(KytSdkModuleId module, void* message);
Answer proc_server_msg(KytSdkModuleId module, const ServerMsgFrame& message);
Answer proc_finish(KytSdkModuleId module);  // as finish(), for one; nothing the second time

// Brings the modules in line with the configuration and with their files: at the start, and in the
// proc loop. It puts a module off while the folder is locked, a call stays inside, or the process
// is out of descriptors or memory; catch_up() tries again for those.
void reload();
void catch_up();

// Takes back what reload() did for a start that then failed.
void unload_all();

// Ends all modules for good: at the release, or when the process ends. One in which a call stays
// longer than `patience` gets its fini when that call returns. Their code stays in memory.
inline constexpr std::chrono::milliseconds kFinishPatience(500);
void finish(std::chrono::milliseconds patience = kFinishPatience);

// From now on, a process that ends calls `release` before its modules end.
void at_exit_release_first(bool (*release)());

}  // namespace KytSdkSoMgr
}  // namespace kyt_sdk_impl
