// Opening the SDK's log, at start and again when its settings change.
#pragma once

#include <cstdint>
#include <string>

namespace kyt_sdk_impl::KytSdkFramework {

// Where the log, the bills and the monitor file go: into the folder that a setting names, if any.
inline std::string folder_or_default(const std::string& folder) {
  return folder.empty() ? "C:\\TEMP" : folder;
}

// The log goes to kyt_sdk.log in `folder` from `level` on; all else is as log_config_ of
// the configuration in force says. Threads may log meanwhile and lose no line. -1 when
// the settings can't be used: the log then stays where it was, but has the level.
int32_t init_log(const std::string& folder, int level);

// The same with the folder and the level of the configuration in force.
int32_t init_configured_log();

// The same after a reload, unless the log is open with these settings already.
int32_t reopen_changed_log();

}  // namespace kyt_sdk_impl::KytSdkFramework
