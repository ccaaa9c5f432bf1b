// The folder of everything that the SDK receives at run time: configuration files,
// vocabularies and modules.
#pragma once

#include <string>
#include <string_view>

namespace kyt_sdk_impl::KytSdkFileUtility {

inline constexpr char kConfigFolder[] = "C:\\TEMP\\kytsdk_cfg\\";

// Who replaces files in the folder locks this one for writing, who reads them for reading.
inline constexpr char kLockFile[] = "C:\\TEMP\\kytsdk_cfg\\.cfg.lock";

// The full name of a file in the folder, which is made when it is missing. Names come from
// the backend and out of archives: one that leads out of the folder gives an empty text.
std::string get_file_full_name(std::string_view name);

}  // namespace kyt_sdk_impl::KytSdkFileUtility
