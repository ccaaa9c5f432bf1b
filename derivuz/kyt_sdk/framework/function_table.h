// KytSdkFrameworkInterf: the functions through which every entry point reaches the
// framework. kyt_get_sdk() returns the one table, and callers may keep the pointer.
//
//   const PluginInitData plugins[] = {{4, on_checked, &settings}};
//   if (kyt_get_sdk()->init_plugins(plugins, 1) != 0) ...
//
// init_plugins and on_client_msg are for code of the same build: nobody can check what is behind
// their void*. The library's own code calls ask() (plugin_calls.h).
#pragma once

#include <cstdint>

#include "commlib/qollib/os/time/time_value.h"
#include "derivuz/kyt_sdk/framework/plugin/plugin_calls.h"
#include "derivuz/kyt_sdk/link/address/proxy.h"

namespace kyt_sdk_impl {

struct KytSdkFrameworkInterf {
  // Starts the library, unless it runs: 0, kBackendUnreachable when it runs but has no
  // backend yet, or why it doesn't run. `interface_version` names the entry point.
  int32_t (*init)(void* unused, uint32_t game_id, const char* auth_token, bool start_proc_thread,
                  const ProxyDomains* domains, int32_t network_type, int32_t environment_type,
                  int32_t interface_version);

  // The same for games that bring no token: the local override file names it. The
  // library drives its own proc loop.
  int32_t (*vaj_init)(const char* library_folder, uint32_t game_id, void* reserved,
                      const ProxyDomains* domains, int32_t network_type, int32_t environment_type,
                      int32_t interface_version, uint32_t area);

  int32_t (*init_plugins)(const PluginInitData* plugins, uint32_t count);
  int32_t (*fini)(int32_t unused);
  int32_t (*proc)(const QOL_Time_Value* now);
  int32_t (*on_client_msg)(const PluginClientMsg* message);

  // The last error of the calling thread. Nothing sets it: always 0 and an empty text.
  uint32_t (*get_last_error_code)();
  const char* (*get_last_error_msg)();
};

const KytSdkFrameworkInterf& framework_functions();

}  // namespace kyt_sdk_impl
