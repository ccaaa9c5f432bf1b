/*
 * Loads the configuration file into a fresh object and puts that in force only if the whole load
 * succeeded. At the start, preliminary_conf() supplies settings for the first log, and init_conf()
 * then loads the file under the folder's lock. Later, reload_sdk_conf() compares the file's
 * version with loaded_version, the state that both share, and loads only what has changed.
 */
#include "derivuz/kyt_sdk/base/settings/config_loading.h"

#include <errno.h>
#include <string.h>

#include <string>
#include <utility>

#include "commlib/qollib/os/file/file_version.h"
#include "commlib/qollib/thread/locks/file_lock.h"
#include "derivuz/kyt_sdk/base/log/log.h"
#include "derivuz/kyt_sdk/base/process/guarded.h"
#include "derivuz/kyt_sdk/base/result_code.h"
#include "derivuz/kyt_sdk/base/settings/config_folder.h"
#include "derivuz/kyt_sdk/base/settings/configuration.h"
#include "derivuz/kyt_sdk/base/settings/extra_config.h"
#include "derivuz/kyt_sdk/base/settings/log_opening.h"
#include "derivuz/kyt_sdk/base/settings/shortage.h"

namespace kyt_sdk_impl::KytSdkFramework {
namespace {

// The version of the settings file that was loaded last. Only init and the proc pass use it.
QOL_OS::FileVersion loaded_version;

std::string config_path() { return KytSdkFileUtility::get_file_full_name("kyt_sdk_conf.xml"); }

// Returns 0, or what is wrong with the file.
int32_t put_in_force(const std::string& path) {
  // Loading starts from the defaults and not from the configuration in force, which stays
  // untouched if the load fails halfway.
  auto next = default_config();
  const int32_t result = load_settings(next.get(), path.c_str());
  if (result == 0) set_config(std::move(next));
  return result;
}

void load_first_conf(const std::string& path) {
  if (QOL_OS::access(path, F_OK) != 0) {
    SDK_LOG(kLogInfo, "conf_file config file is not exist, path=%s", path.c_str());
    return;
  }
  // The version is read before the content. If the file is replaced in between, the older version
  // is remembered, and the next reload sees a difference and loads the file again.
  QOL_OS::FileVersion version;
  if (const int result = version.read(path); result != 0) {
    SDK_LOG(kLogError, "config file stat error, path = %s, ret = %d", path.c_str(), result);
    return;
  }
  if (const int32_t result = put_in_force(path); result != 0) {
    SDK_LOG(kLogError, "fail to read xml, path: %s, ret: %d", path.c_str(), result);
    return;
  }
  loaded_version = version;
}

}  // namespace

std::shared_ptr<const Config> preliminary_conf() {
  const std::string path = config_path();
  // The file is loaded into an object of its own, so that only the two log limits reach the
  // result.
  const auto first = default_config(), file = default_config();
  LogConfig& log = first->log_config_;
  if (guarded([&] { return load_settings(file.get(), path.c_str()); }, -1) == 0) {
    log.max_log_file_num_ = file->log_config_.max_log_file_num_;
    log.max_log_file_size_ = file->log_config_.max_log_file_size_;
  } else if (QOL_OS::access(path, F_OK) != ENOENT) {  // access() returns the error number
    log.max_log_file_num_ = 100;
  }
  return first;
}

int32_t init_conf() {
  // Forgets the file of an earlier start. If the load below fails, the version stays empty, and a
  // later reload doesn't take the file for one already loaded.
  loaded_version = {};
  load_extra_cfg();
  QOL_File_Lock lock;
  if (const int result = KytSdkFileUtility::open_lock_file(&lock); result != 0) {
    throw_if_shortage();
    SDK_LOG(kLogError, "fail to open %s when read, ret: %d, error: %s",
            KytSdkFileUtility::kLockFile, result, strerror(errno));
    return 0;
  }
  const bool locked = lock.lock_read_within(std::chrono::seconds(1));
  if (!locked) SDK_LOG(kLogError, "%s is held: reading without it", KytSdkFileUtility::kLockFile);
  load_first_conf(config_path());
  // The result tells only about the lock. A missing or damaged file has been logged by
  // load_first_conf() and doesn't make the start fail.
  return locked ? 0 : kLockFileFailed;
}

int32_t reload_sdk_conf() {
  const std::string path = config_path();
  QOL_OS::FileVersion version;
  if (const int result = version.read(path); result != 0) {
    SDK_LOG(kLogInfo, "config file not found, path = %s, ret = %d", path.c_str(), result);
    return result;
  }
  if (version == loaded_version) {
    SDK_LOG(kLogInfo, "no need reload kyt sdk conf file: [%s]", path.c_str());
    return 0;
  }
  if (const int32_t result = put_in_force(path); result != 0) {
    SDK_LOG(kLogError, "load config file fail, config file = %s ,ret = %d", path.c_str(), result);
    return -1;
  }
  SDK_LOG(kLogInfo, "reload sdk config successful, conf_path: [%s]", path.c_str());
  // The new settings are already in force here, and they stay in force if the log can't be
  // reopened.
  if (const int32_t result = reopen_changed_log(); result != 0) {
    SDK_LOG(kLogError, "init_log fail, log_path_ = %s, ret = %d", config()->log_config_.log_path_,
            result);
    return -1;
  }
  // The version is remembered only after both steps have succeeded. After a failure of either, the
  // next call finds a difference and does both again.
  loaded_version = version;
  return 0;
}

}  // namespace kyt_sdk_impl::KytSdkFramework
