// What the game does with plugins.
#pragma once

#include <cstdint>

#include "derivuz/kyt_sdk/base/result_code.h"
#include "derivuz/kyt_sdk/framework/plugin/plugin.h"

namespace kyt_sdk_impl {

// A plugin that the game wants to use.
struct PluginInitData {
  uint32_t plugin_id;
  IKytSdkPlugin::Callback callback;  // null leaves the one from before
  void* argument;                    // for the plugin's init()
};

// What the game tells a plugin.
struct PluginClientMsg {
  uint32_t plugin_id;
  void* message;
};

namespace KytSdkFramework {

// Activates plugins, in their order. The first that fails ends it; those before it stay
// active. 0, kNeverInitialised, kInvalidInitArgument, or what KytSdkPluginMgr answers.
int32_t init_plugins(const PluginInitData* plugins, uint32_t count);

// Hands a message to its plugin. 0, kNeverInitialised while the library doesn't run,
// kPluginNotActive or kPluginClientMsgFailed.
int32_t ask_plugin(KytSdkPluginId plugin, void* message);

// The same, but 0 while the library doesn't run, and kBadArgument for null.
int32_t on_client_msg(const PluginClientMsg* message);

// Our own code names the plugin by its class, and can't bring it another one's message:
//
//   const int32_t result = ask<KytSdkTicketPlugin>(request);
template <class Plugin>
int32_t ask(typename Plugin::Message& message) {
  return ask_plugin(Plugin::kId, const_cast<void*>(static_cast<const void*>(&message)));
}

// The same, but 0 while the library doesn't run.
template <class Plugin>
int32_t tell(typename Plugin::Message& message) {
  const int32_t result = ask<Plugin>(message);
  return result == kNeverInitialised ? 0 : result;
}

}  // namespace KytSdkFramework
}  // namespace kyt_sdk_impl
