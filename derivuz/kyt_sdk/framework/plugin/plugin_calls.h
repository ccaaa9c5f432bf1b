// How the game's calls reach the plugins.
#pragma once

#include <cstdint>

#include "derivuz/kyt_sdk/base/result_code.h"
#include "derivuz/kyt_sdk/framework/plugin/plugin.h"

namespace kyt_sdk_impl {

// A plugin that the game wants to use.
struct PluginInitData {
  uint32_t plugin_id;

  // Null keeps the callback from before. The text check keeps the one that it has started with.
  IKytSdkPlugin::Callback callback;

  // For the text check, a UicInitRecord (kyt_sdk/module_text_check.h), which must stay valid until
  // the process ends. All other plugins need none.
  void* argument;
};

// What the game tells a plugin.
struct PluginClientMsg {
  uint32_t plugin_id;
  void* message;
};

namespace KytSdkFramework {

// Activates plugins, in their order. Stops at the first that fails; the ones before it stay active.
// Returns 0, kNeverInitialised, kInvalidInitArgument, or a result of KytSdkPluginMgr.
int32_t init_plugins(const PluginInitData* plugins, uint32_t count);

// Passes a message to its plugin. Returns 0, kNeverInitialised while the library doesn't run,
// kPluginNotActive or kPluginClientMsgFailed.
int32_t ask_plugin(KytSdkPluginId plugin, void* message);

// The same, but returns 0 while the library doesn't run, and kBadArgument for null.
int32_t on_client_msg(const PluginClientMsg* message);

// As ask_plugin(), for the library's own code. The compiler checks that the message is of the type
// that the plugin takes:
//
//   const int32_t result = ask<KytSdkTicketPlugin>(request);
template <class Plugin>
int32_t ask(typename Plugin::Message& message) {
  const void* const address = &message;  // some plugins take a const message
  return ask_plugin(Plugin::kId, const_cast<void*>(address));
}

// The same, but returns 0 while the library doesn't run.
template <class Plugin>
int32_t tell(typename Plugin::Message& message) {
  const int32_t result = ask<Plugin>(message);
  return result == kNeverInitialised ? 0 : result;
}

}  // namespace KytSdkFramework
}  // namespace kyt_sdk_impl
