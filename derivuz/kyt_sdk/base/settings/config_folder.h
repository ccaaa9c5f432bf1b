// The folder of everything that the SDK receives at run time: configuration files,
// vocabularies and modules.
#pragma once

#include <string>
#include <string_view>

class QOL_File_Lock;

namespace kyt_sdk_impl::KytSdkFileUtility {

inline constexpr char kConfigFolder[] = "C:\\TEMP\\kytsdk_cfg\\";

// Who replaces files in the folder locks this one for writing, who reads them for reading.
inline constexpr char kLockFile[] = "C:\\TEMP\\kytsdk_cfg\\.cfg.lock";

// For a reader. File and folder are made when they are missing. 0, or -1 and errno.
int open_lock_file(QOL_File_Lock* lock);

// The full name of a file in the folder, which is made when it is missing. Names come from
// the backend and out of archives: one that leads out of the folder gives an empty text.
std::string get_file_full_name(std::string_view name);

// Whether the backend or a database may give a file this name: it has no separator or control
// character, is not hidden as the backups are, and its own backup is not the lock file.
bool is_plain_name(std::string_view name);

}  // namespace kyt_sdk_impl::KytSdkFileUtility
