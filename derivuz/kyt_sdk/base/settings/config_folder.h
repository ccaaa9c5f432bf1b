// The folder for all files that the library receives at run time: configuration files, vocabularies
// and modules. commlib/qollib/os/file/drive_root.h tells where C:\ is.
#pragma once

#include <string>
#include <string_view>

class QOL_File_Lock;

namespace kyt_sdk_impl::KytSdkFileUtility {

inline constexpr char kConfigFolder[] = "C:\\TEMP\\kytsdk_cfg\\";

// To replace files in the folder, lock this file for writing. To read them, lock it for reading.
inline constexpr char kLockFile[] = "C:\\TEMP\\kytsdk_cfg\\.cfg.lock";

// Opens the lock file, and makes the file and the folder if they are missing. Returns 0, or -1 with
// errno.
int open_lock_file(QOL_File_Lock* lock);

// Returns the full name of a file in the folder, and makes the folder if it is missing. Names come
// from the backend and out of archives: for a name that leads out of the folder, the text is empty.
std::string get_file_full_name(std::string_view name);

// Whether the backend or a database may give a file this name. The name must hold no separator and
// no control character. It must not begin with a dot, since the backup of a file has the file's
// name with a dot in front. For the same reason it must not be "cfg.lock": the backup would replace
// the lock file.
bool is_plain_name(std::string_view name);

}  // namespace kyt_sdk_impl::KytSdkFileUtility
