// kyt_sdk_local_conf.xml in the working folder, in which the operator of a game server
// overrides how the game starts the SDK. Only init and the proc pass use this.
#pragma once

#include "derivuz/kyt_sdk/config/kyt_sdk_local_conf.ksb.h"

namespace kyt_sdk_impl::KytSdkFramework {

// At start: reads the file if there is one.
void check_and_init_by_local_config();

// As it was last read; the defaults without a file.
const LocalConfig& get_local_config();

// Whether it names a game and a data proxy. Otherwise nothing in it counts.
bool is_local_config_valid();

// Once a minute: whether the file has changed, and asks for it to take effect now.
bool is_need_hot_update_sdk_key_param_by_local_config();

// The next look takes the file for a changed one.
void forget_local_config_version();

}  // namespace kyt_sdk_impl::KytSdkFramework
