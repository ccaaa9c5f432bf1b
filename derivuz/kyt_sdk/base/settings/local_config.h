// kyt_sdk_local_conf.xml in the working folder, with which the operator of a game server can
// override how the game starts the library. If the file asks for it, its changes also take effect
// while the game runs. Such a change is called a hot update.
//
// Only the start and the proc pass may call these functions. Those that read the file throw when
// memory or descriptors are short (shortage.h).
#pragma once

#include "derivuz/kyt_sdk/config/kyt_sdk_local_conf.ksb.h"

namespace kyt_sdk_impl::KytSdkFramework {

// Reads the file at the start, if there is one.
void check_and_init_by_local_config();

// Returns what was last read from the file, or the defaults if there is no file.
const LocalConfig& get_local_config();

// Whether the file names a game and a data proxy. If it doesn't, only its environment type counts
// (link/address/environment.h).
bool is_local_config_valid();

// Reads the file if it has changed. Returns whether a hot update is due: the file has changed, asks
// for hot updates, and names a game and a data proxy. The proc pass calls this once a minute.
bool is_need_hot_update_sdk_key_param_by_local_config();

// Makes the next call of the function above treat the file as changed.
void forget_local_config_version();

}  // namespace kyt_sdk_impl::KytSdkFramework
