/*
 * Turns names into paths inside the configuration folder, and makes the folder on demand. Names
 * are checked as text alone, before anything on the disk is touched.
 */
#include "derivuz/kyt_sdk/base/settings/config_folder.h"

#include <errno.h>
#include <string.h>

#include <algorithm>
#include <filesystem>

#include "commlib/qollib/os/file/directory.h"
#include "commlib/qollib/text/control_character.h"
#include "commlib/qollib/thread/locks/file_lock.h"
#include "derivuz/kyt_sdk/base/log/log.h"

namespace kyt_sdk_impl::KytSdkFileUtility {
namespace {

bool leads_out(std::string name) {
  // The library's paths use backslashes, but on Linux std::filesystem splits only at slashes.
  // Without this, "..\a" would be a single harmless-looking component.
  std::ranges::replace(name, '\\', '/');
  const std::filesystem::path path(name);
  return std::ranges::find(path, "..") != path.end();
}

void make_folder() {
  if (QOL_OS::is_directory(kConfigFolder)) return;
  SDK_LOG(kLogInfo, "cfg path not exist, so make it");
  if (const int result = QOL_OS::mkdir_path(kConfigFolder); result != 0) {
    // Logging may change errno, so it is saved first.
    const int error = errno;
    SDK_LOG(kLogError, "mkdir %s error, ret: %d, errno: %d|%s", kConfigFolder, result, error,
            strerror(error));
  }
}

}  // namespace

int open_lock_file(QOL_File_Lock* lock) {
  make_folder();
  return lock->open(kLockFile);
}

std::string get_file_full_name(std::string_view name) {
  if (name.empty() || leads_out(std::string(name))) return "";
  make_folder();
  return std::string(kConfigFolder).append(name);
}

bool is_plain_name(std::string_view name) {
  const auto is_odd = [](char c) {
    return c == '/' || c == '\\' || QOL_LIB::is_control_character(c);
  };
  // The lock's base name is ".cfg.lock". Without its first character that is "cfg.lock", the one
  // name whose backup would be the lock file.
  return !name.empty() && !name.starts_with('.') && std::ranges::none_of(name, is_odd) &&
         name != QOL_OS::basename(kLockFile).substr(1);
}

}  // namespace kyt_sdk_impl::KytSdkFileUtility
