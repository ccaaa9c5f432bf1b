// Opens the library's log, at the start and again when its settings have changed.
#pragma once

#include <cstdint>
#include <string>

namespace kyt_sdk_impl::KytSdkFramework {

// The log, the bills and the monitor file each have a setting for their folder. Returns the folder
// to use, also if the setting is empty.
inline std::string folder_or_default(const std::string& folder) {
  return folder.empty() ? "C:\\TEMP" : folder;
}

// Opens the log in this folder, for lines of this level and above. The rest follows log_config_ of
// the configuration in force. Threads that log meanwhile lose no line. Returns 0, or -1 if the log
// can't be opened so: it then stays where it was, but has the new level.
int32_t init_log(const std::string& folder, int level);

// Opens the log with the folder and the level of the configuration in force.
int32_t init_configured_log();

// Does the same after a reload, if the log's settings have changed. A change of log_mode_ or
// log_div_type_ alone doesn't count.
int32_t reopen_changed_log();

}  // namespace kyt_sdk_impl::KytSdkFramework
