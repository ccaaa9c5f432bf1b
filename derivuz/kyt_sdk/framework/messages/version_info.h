// What the library tells the backend and the log about its version and its system.
#pragma once

#include <cstdint>
#include <string>

#include "derivuz/kyt_sdk/protocol/sdk_info.ksb.h"

namespace kyt_sdk_impl::KytSdkFrameworkHelper {

// Returns the version's number, such as "1.20.10".
const char* get_kyt_sdk_version_info();

// Fills the record of the version report. Only the first call in a process has an effect. Before
// it, the functions below return empty texts or "NotInit".
void init_sdk_version_info_v3(uint32_t game_id, int32_t interface_version);
SdkInitInfoV3 get_sdk_init_info();

std::string get_sdk_version();  // with the library's name: "derivuz-kyt_sdk-1.20.10"

// The backend knows only "WindowsServer" and "WindowsWorkStation". On Linux, the library says the
// first.
std::string get_os_type_name();
std::string get_os_version_info();  // "WindowsServer version 0.0 64bits"

}  // namespace kyt_sdk_impl::KytSdkFrameworkHelper
