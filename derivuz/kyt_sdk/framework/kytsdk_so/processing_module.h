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

// The module's answer. Empty if no module is loaded, if it is being replaced, or if it threw.
using Answer = std::optional<int32_t>;

// The plugins call these, from any thread.
//
// The two for messages never wait and take no lock. proc_init() keeps `argument` for modules that
// are loaded later, so it must stay valid. proc_finish() ends one module, as finish() ends all. It
// returns what the module's fini() has answered, or an empty answer if that isn't known.
Answer proc_init(KytSdkModuleId module, void* argument);
Answer proc_client_msg(KytSdkModuleId module, void* message);
Answer proc_server_msg(KytSdkModuleId module, const ServerMsgFrame& message);
Answer proc_finish(KytSdkModuleId module);

// Loads, replaces and unloads modules, as the configuration and their files ask. Called at the
// start and in the proc loop.
//
// A module is put off while the folder is locked, while a call stays inside the module, or while
// the process lacks descriptors or memory. catch_up() tries again for the modules that were put
// off.
void reload();
void catch_up();

// Unloads all modules, after a start that has failed.
void unload_all();

// Ends all modules for good: at the release, or when the process ends. If a call stays inside a
// module for longer than `patience`, the module's fini() runs when that call returns. The code of
// the modules stays in memory.
inline constexpr std::chrono::milliseconds kFinishPatience(500);
void finish(std::chrono::milliseconds patience = kFinishPatience);

// When the process ends, `release` is called before the modules end. The start passes
// release_at_exit() (life.h): this folder can't include life.h, since life/ builds on it.
void at_exit_release_first(bool (*release)());

}  // namespace KytSdkSoMgr
}  // namespace kyt_sdk_impl
