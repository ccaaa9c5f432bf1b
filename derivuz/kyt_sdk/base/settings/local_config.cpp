#include "derivuz/kyt_sdk/base/settings/local_config.h"

#include "commlib/qollib/os/file/file_version.h"
#include "derivuz/kyt_sdk/base/log/log.h"
#include "derivuz/kyt_sdk/base/log/mask_token.h"
#include "derivuz/kyt_sdk/base/settings/shortage.h"

namespace kyt_sdk_impl::KytSdkFramework {
namespace {

constexpr char kPath[] = "kyt_sdk_local_conf.xml";

LocalConfig local_config;
QOL_OS::FileVersion loaded_version;

bool load(const QOL_OS::FileVersion& version) {
  if (const int32_t result = load_settings(&local_config, kPath); result != 0) {
    SDK_LOG(kLogError, "fail to load %s, ret: %d", kPath, result);
    return false;
  }
  loaded_version = version;
  return true;
}

}  // namespace

void check_and_init_by_local_config() {
  local_config.construct();
  if (QOL_OS::access(kPath, F_OK) != 0) return;
  QOL_OS::FileVersion version;
  if (const int result = version.read(kPath); result != 0) {
    SDK_LOG(kLogError, "local config file %s stat error, ret = %d", kPath, result);
    return;
  }
  load(version);
}

const LocalConfig& get_local_config() { return local_config; }

bool is_local_config_valid() {
  return local_config.game_id_ != 0 && local_config.data_proxy_domain_[0] != '\0';
}

bool is_need_hot_update_sdk_key_param_by_local_config() {
  if (QOL_OS::access(kPath, F_OK) != 0) {
    SDK_LOG(kLogDebug, "config %s is not exist", kPath);
    return false;
  }
  QOL_OS::FileVersion version;
  if (const int result = version.read(kPath); result != 0) {
    SDK_LOG(kLogError, "local config file %s stat error, ret = %d", kPath, result);
    return false;
  }
  if (version == loaded_version) {
    SDK_LOG(kLogDebug, "no need reload local config %s, last_modify_time=%u", kPath,
            static_cast<uint32_t>(version.seconds));
    return false;
  }
  if (!load(version)) return false;

  const LocalConfig& local = local_config;
  SDK_LOG(kLogError,  // so that the default log level shows it
          "reload %s succ! is_open_hot_update_=%d, game_id_=%u, auth_token_=%s, network_type_=%d, "
          "environment_type_=%d, data_proxy_domain_=%s, busi_proxy_domain_=%s, "
          "exp_data_proxy_domain_=%s, exp_busi_proxy_domain_=%s",
          kPath, local.is_open_hot_update_, local.game_id_, mask_token(local.auth_token_).c_str(),
          local.network_type_, local.environment_type_, local.data_proxy_domain_,
          local.busi_proxy_domain_, local.exp_data_proxy_domain_, local.exp_busi_proxy_domain_);
  if (!is_local_config_valid()) {
    SDK_LOG(kLogError, "local config %s, game_id=%u or data_proxy_domain=%s invalid", kPath,
            local.game_id_, local.data_proxy_domain_);
    return false;
  }
  if (!local.is_open_hot_update_) {
    SDK_LOG(kLogError, "not open hot update");
    return false;
  }
  return true;
}

void forget_local_config_version() { loaded_version = {}; }

}  // namespace kyt_sdk_impl::KytSdkFramework
