/*
 * Checks the configuration folder, the network and the thread in this order and stops at the first
 * failure that counts. Network and thread are judged by statuses that were stored earlier, but
 * databases are contacted here. If the configuration forces success, failures of network and
 * thread are only logged, while an unusable folder still counts.
 */
#include "derivuz/kyt_sdk/uic/readiness.h"

#include "commlib/qollib/os/file/directory.h"
#include "commlib/qollib/os/file/file.h"
#include "derivuz/kyt_sdk/base/log/log.h"
#include "derivuz/kyt_sdk/base/result_code.h"
#include "derivuz/kyt_sdk/base/sdk_state.h"
#include "derivuz/kyt_sdk/base/settings/config_folder.h"
#include "derivuz/kyt_sdk/base/settings/configuration.h"
#include "derivuz/kyt_sdk/framework/update/database/database_source.h"

namespace kyt_sdk_impl {
namespace {

using KytSdkFileUtility::kConfigFolder;

int32_t check_cfg_dir_permissions(const std::string& vocabulary) {
  if (!KytSdkFramework::if_check_cfg_dir_permissions()) {
    SDK_LOG_LIMITED(kLogError, "do not check cfg dir permissions due to config");
    return 0;
  }
  // This decides only about the log line. mkdir_path() runs in both cases and must return 0 for a
  // folder that is already there.
  if (QOL_OS::access(kConfigFolder, F_OK) != 0)
    SDK_LOG_LIMITED(kLogInfo, "cfg path not exist,so make it");
  if (const int result = QOL_OS::mkdir_path(kConfigFolder); result != 0) {
    SDK_LOG_LIMITED(kLogFatal, "mkdir %s error,ret: %d", kConfigFolder, result);
    return result;
  }
  // A folder that was there before may still deny access, so success of mkdir_path() isn't enough.
  if (const int error = QOL_OS::access(kConfigFolder, R_OK | W_OK); error != 0) {
    SDK_LOG_LIMITED(kLogFatal, "cfg path %s permission error,ret: %d", kConfigFolder, error);
    return error;
  }
  const std::string file = kConfigFolder + vocabulary;
  if (QOL_OS::access(file, F_OK) != 0) {
    SDK_LOG_LIMITED(kLogError, "warning: dirty file %s not exist when start", file.c_str());
    return 0;
  }
  const int error = QOL_OS::access(file, R_OK | W_OK);
  if (error != 0) {
    SDK_LOG_LIMITED(kLogFatal, "fatal error,dirty file: %s premission error,ret: %d", file.c_str(),
                    error);
    SDK_LOG_LIMITED(kLogFatal, "dirty file permission error,ret: %d", error);
  }
  return error;
}

// Returns whether the backend or, if the configuration lists any, the databases can be reached.
bool check_network_connect(bool forced) {
  const uint32_t game_id = KytSdkFramework::get_game_id();
  const uint32_t databases = KytSdkFramework::get_config_from_db_cnt();
  SDK_LOG_LIMITED(kLogInfo, "[%u]db conf cnt:%u", game_id, databases);
  // Just one of the two is asked, and the other counts as 0. With one database listed, a bad
  // network status has no effect: `proxy` is 0, and check_mysql_connect() alone decides.
  const int32_t database = databases > 0 ? check_mysql_connect() : 0;
  const int32_t proxy = databases > 0 ? 0 : KytSdkFramework::get_frame_init_network_status();
  if (database != 0) {
    SDK_LOG_LIMITED(kLogFatal, "[%u]mysql db connect error when init:%d", game_id, database);
  }
  if (proxy != 0) {
    SDK_LOG_LIMITED(kLogFatal, "[%u] data proxy connect fail  when init:%d", game_id, proxy);
  }
  SDK_LOG_LIMITED(kLogInfo, "[%u]data proxy connect result:%d, db connect result:%d", game_id,
                  proxy, database);
  if (proxy == 0 && database == 0) return true;
  SDK_LOG_LIMITED(kLogFatal,
                  "[%u]network error !. data proxy connect result:%d, db connect result:%d, and "
                  "force init succ is:%u",
                  game_id, proxy, database, forced);
  return false;
}

}  // namespace

int32_t check_readiness(const std::string& vocabulary) {
  if (const int32_t result = check_cfg_dir_permissions(vocabulary); result != 0) {
    SDK_LOG_LIMITED(kLogFatal, "check sdk cfg dir permissions error,ret: %d", result);
    return kConfigFolderUnusable;
  }
  const bool forced = KytSdkFramework::if_force_init_succ_when_network_error();
  // The check stands first so that it runs, and logs what it finds, even if success is forced.
  // With the operands swapped, `forced` would skip it.
  if (!check_network_connect(forced) && !forced) {
    SDK_LOG_LIMITED(kLogFatal, "check_network_connect fail:ret: %d", kBackendUnreachable);
    return kBackendUnreachable;
  }
  // Unlike the failures above, which become fixed codes, this status is returned as it was stored.
  const int32_t thread = KytSdkFramework::get_frame_init_thread_status();
  if (thread != 0) {
    SDK_LOG_LIMITED(kLogFatal, "[%u]init thread error! force init uic plugin succ is:%u",
                    KytSdkFramework::get_game_id(), forced);
    if (!forced) {
      SDK_LOG_LIMITED(kLogFatal, "check_frame_init_thread_status fail:ret: %d", thread);
      return thread;
    }
  }
  return 0;
}

}  // namespace kyt_sdk_impl
