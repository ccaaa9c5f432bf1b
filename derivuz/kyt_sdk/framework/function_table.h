// KytSdkFrameworkInterf: the framework's functions for callers outside the library. They get the
// table from the export kyt_get_sdk() (library/kyt_get_sdk.cpp), and may keep the pointer.
//
//   const PluginInitData event_log = {9, nullptr, nullptr};
//   if (kyt_get_sdk()->init_plugins(&event_log, 1) != 0) ...
//
// init_plugins and on_client_msg are for code of the same build only, since nothing can check what
// their void* points to. In a forked child, and after an exception, the first six functions return
// -1.
//
// The library's own code doesn't use the table: it calls the functions of life.h, proc_loop.h and
// plugin_calls.h.
#pragma once

#include <cstdint>

#include "commlib/qollib/os/time/time_value.h"
#include "derivuz/kyt_sdk/framework/plugin/plugin_calls.h"
#include "derivuz/kyt_sdk/link/address/proxy.h"

namespace kyt_sdk_impl {

struct KytSdkFrameworkInterf {
  // Starts the library: see init() in life/life.h. `interface_version` tells the backend how the
  // game does this: see StartWay in interface/start/start.h.
  int32_t (*init)(void* unused, uint32_t game_id, const char* auth_token, bool start_proc_thread,
                  const ProxyDomains* domains, int32_t network_type, int32_t environment_type,
                  int32_t interface_version);

  // Starts the library for a game that passes no token: the token stands in kyt_sdk_local_conf.xml.
  // The library drives the proc loop itself. The folder must not be null. The area has no effect.
  int32_t (*vaj_init)(const char* library_folder, uint32_t game_id, void* reserved,
                      const ProxyDomains* domains, int32_t network_type, int32_t environment_type,
                      int32_t interface_version, uint32_t area);

  int32_t (*init_plugins)(const PluginInitData* plugins, uint32_t count);
  int32_t (*fini)(int32_t unused);
  int32_t (*proc)(const QOL_Time_Value* now);
  int32_t (*on_client_msg)(const PluginClientMsg* message);

  // Always return 0 and an empty text, since nothing records errors.
  uint32_t (*get_last_error_code)();
  const char* (*get_last_error_msg)();
};

const KytSdkFrameworkInterf& framework_functions();

}  // namespace kyt_sdk_impl
