#include "derivuz/kyt_sdk/framework/update/reload.h"

#include <cerrno>
#include <cstring>

#include "commlib/qollib/thread/locks/file_lock.h"
#include "derivuz/kyt_sdk/base/log/log.h"
#include "derivuz/kyt_sdk/base/process/guarded.h"
#include "derivuz/kyt_sdk/base/sdk_state.h"
#include "derivuz/kyt_sdk/base/settings/config_folder.h"
#include "derivuz/kyt_sdk/base/settings/config_loading.h"
#include "derivuz/kyt_sdk/base/settings/local_config.h"
#include "derivuz/kyt_sdk/base/statistics/reporter.h"
#include "derivuz/kyt_sdk/framework/kytsdk_so/processing_module.h"
#include "derivuz/kyt_sdk/framework/messages/bill_recorder.h"
#include "derivuz/kyt_sdk/framework/plugin/plugin_mgr.h"
#include "derivuz/kyt_sdk/framework/update/configuration_thread.h"
#include "derivuz/kyt_sdk/framework/update/database/database_source.h"
#include "derivuz/kyt_sdk/link/address/environment.h"
#include "derivuz/kyt_sdk/link/link_start.h"

namespace kyt_sdk_impl::KytSdkFramework {
namespace {

bool try_to_lock_folder(QOL_File_Lock* lock) {
  if (KytSdkFileUtility::open_lock_file(lock) == 0) return lock->lock_read_within({});
  SDK_LOG_LIMITED(kLogError, "fail to open %s when reload, ret: -1, error: %s",
                  KytSdkFileUtility::kLockFile, strerror(errno));
  count(KytSdkStatId::kReloadFailed);
  return false;
}

void reload_configuration() {
  if (reload_sdk_conf() != 0) count(KytSdkStatId::kReloadFailed);
  KytSdkCommService::reload();
  init_bill();
  set_up_databases();
}

void hot_update_sdk_key_param() {
  const LocalConfig& local = get_local_config();
  count(KytSdkStatId::kHotUpdates);
  set_game_id(local.game_id_);
  auto& environment = KytSdkEnvironmentControler::instance();
  if (local.environment_type_ == kProductEnvironment || local.environment_type_ == kTestEnvironment)
    environment.switch_environment_type(local.environment_type_);
  environment.set_customized_domain_and_network(
      {local.data_proxy_domain_, local.busi_proxy_domain_, local.exp_data_proxy_domain_,
       local.exp_busi_proxy_domain_},
      local.network_type_);
  set_need_reconnect_by_hot_update(true);
  SDK_LOG(
      kLogError,
      "update succ! game_id_=%u, network_type_=%d, environment_type_=%d, data_proxy_domain_=%s, "
      "busi_proxy_domain_=%s, exp_data_proxy_domain_=%s, exp_busi_proxy_domain_=%s",
      local.game_id_, local.network_type_, local.environment_type_, local.data_proxy_domain_,
      local.busi_proxy_domain_, local.exp_data_proxy_domain_, local.exp_busi_proxy_domain_);
}

}  // namespace

void reload_changed_files() {
  auto& files = KytSdkCfgTask::instance();
  if (!files.get_file_update_flag()) return KytSdkSoMgr::catch_up();
  const uint64_t updates = files.file_updates();
  // Held until the end, so that everything is loaded from the same state of the folder.
  QOL_File_Lock lock;
  if (!try_to_lock_folder(&lock)) return;
  reload_configuration();
  KytSdkSoMgr::reload();
  KytSdkPluginMgr::instance().reload();
  files.clear_file_update_flags(updates);
}

void hot_update_changed_key_param() {
  const bool done = guarded([] {
    if (is_need_hot_update_sdk_key_param_by_local_config()) hot_update_sdk_key_param();
  });
  if (!done) forget_local_config_version();  // after a lack of memory, the next call repeats it all
}

}  // namespace kyt_sdk_impl::KytSdkFramework
