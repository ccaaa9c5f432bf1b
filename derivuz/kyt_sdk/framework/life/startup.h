// The order in which the library starts.
#pragma once

#include <cstdint>

#include "derivuz/kyt_sdk/link/address/proxy.h"

namespace kyt_sdk_impl {

// What the game starts the library with.
struct InitArguments {
  uint32_t game_id;
  const char* auth_token;       // null if kyt_sdk_local_conf.xml names it
  bool start_proc_thread;       // false if the game calls proc() itself
  const ProxyDomains* domains;  // null for the default ones
  uint32_t network_type;        // a NetworkType, or 2 if the game doesn't know it
  uint32_t environment_type;    // an EnvironmentType, or 0 if the game doesn't choose one
  int32_t interface_version;    // see StartWay in interface/start/start.h
};

namespace KytSdkFramework {

// The steps of a start, for init() (life.h), which returns the same results.
int32_t inner_init(InitArguments arguments);

}  // namespace KytSdkFramework
}  // namespace kyt_sdk_impl
