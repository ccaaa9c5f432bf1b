// Settings that the operator of a game server may lay beside the configuration: lines of
// the form "key = value" in C:\kytsdk_extra_info.txt.
#pragma once

#include <string>
#include <string_view>

namespace kyt_sdk_impl::KytSdkFramework {

// At start. Lines that are wrong are logged and skipped; of a key given twice, the first counts.
void load_extra_cfg();

// Empty for a key that the file doesn't have.
std::string get_extra_cfg_value(std::string_view key);

}  // namespace kyt_sdk_impl::KytSdkFramework
