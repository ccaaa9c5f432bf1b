// Further settings, which the operator of a game server may write into C:\kytsdk_extra_info.txt:
// lines of the form "key = value". The library reads only the key world_id (account_adapter.h).
#pragma once

#include <string>
#include <string_view>

namespace kyt_sdk_impl::KytSdkFramework {

// Reads the file, at the start. Wrong lines are logged and skipped. If a key comes twice, the first
// value counts. Throws when memory or descriptors are short (shortage.h).
void load_extra_cfg();

// Returns the key's value, or an empty text if the file doesn't have the key.
std::string get_extra_cfg_value(std::string_view key);

}  // namespace kyt_sdk_impl::KytSdkFramework
