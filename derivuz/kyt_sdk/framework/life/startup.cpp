// The library's threads begin to run before the start is over. Until set_init_succ(true), the proc
// thread idles, and calls from the game's other threads are refused: so they only meet a library
// that is set up completely. The I/O thread and the configuration thread work at once. They may use
// only what the steps before their own start have set up.
#include "derivuz/kyt_sdk/framework/life/startup.h"

#include "derivuz/kyt_sdk/base/log/log.h"
#include "derivuz/kyt_sdk/base/log/mask_token.h"
#include "derivuz/kyt_sdk/base/process/guarded.h"
#include "derivuz/kyt_sdk/base/result_code.h"
#include "derivuz/kyt_sdk/base/sdk_state.h"
#include "derivuz/kyt_sdk/base/settings/config_loading.h"
#include "derivuz/kyt_sdk/base/settings/configuration.h"
#include "derivuz/kyt_sdk/base/settings/local_config.h"
#include "derivuz/kyt_sdk/base/settings/log_opening.h"
#include "derivuz/kyt_sdk/base/statistics/reporter.h"
#include "derivuz/kyt_sdk/framework/kytsdk_so/processing_module.h"
#include "derivuz/kyt_sdk/framework/life/child_threads.h"
#include "derivuz/kyt_sdk/framework/messages/bill_recorder.h"
#include "derivuz/kyt_sdk/framework/messages/own_messages.h"
#include "derivuz/kyt_sdk/framework/messages/version_info.h"
#include "derivuz/kyt_sdk/framework/update/configuration_thread.h"
#include "derivuz/kyt_sdk/framework/update/report/monitor_recorder.h"
#include "derivuz/kyt_sdk/framework/update/vocabulary_choice.h"
#include "derivuz/kyt_sdk/link/address/environment.h"

namespace kyt_sdk_impl::KytSdkFramework {
namespace {

void open_first_log() {
  const int32_t result = init_log("C:\\TEMP", kLogDebug);
  if (result == 0) return;
  SDK_LOG(kLogError, "init_log fail, ret: %d", result);
  count(KytSdkStatId::kLogNotOpened, 1);
}

// The operator's file, kyt_sdk_local_conf.xml, replaces what the game says.
void apply_local_override(InitArguments* arguments, ProxyDomains* domains) {
  constexpr int32_t kByLocalConfig = 16;
  check_and_init_by_local_config();
  if (!is_local_config_valid()) return;
  const LocalConfig& local = get_local_config();
  *domains = {local.data_proxy_domain_, local.busi_proxy_domain_, local.exp_data_proxy_domain_,
              local.exp_busi_proxy_domain_};
  *arguments = {.game_id = local.game_id_,
                .auth_token = local.auth_token_,
                .start_proc_thread = arguments->start_proc_thread,
                .domains = domains,
                .network_type = local.network_type_,
                .environment_type = local.environment_type_,
                .interface_version = kByLocalConfig};
  set_game_id(local.game_id_);
  set_init_interface_version(kByLocalConfig);
  SDK_LOG(kLogDebug,
          "local config %s, is_open_hot_update_=%d, game_id_=%u, auth_token_=%s, network_type_=%d, "
          "environment_type_=%d, data_proxy_domain_=%s, busi_proxy_domain_=%s, "
          "exp_data_proxy_domain_=%s, exp_busi_proxy_domain_=%s",
          "kyt_sdk_local_conf.xml", local.is_open_hot_update_, local.game_id_,
          mask_token(local.auth_token_).c_str(), local.network_type_, local.environment_type_,
          local.data_proxy_domain_, local.busi_proxy_domain_, local.exp_data_proxy_domain_,
          local.exp_busi_proxy_domain_);
}

int32_t check(const InitArguments& arguments) {
  if (arguments.game_id == 0) {
    SDK_LOG(kLogFatal, "invalid game_id: %u", arguments.game_id);
    return kInvalidInitArgument;
  }
  if (!arguments.auth_token) {
    SDK_LOG(kLogError, "auth_token is NULL, game_id=%u", arguments.game_id);
    return kInvalidInitArgument;
  }
  return 0;
}

void choose_environment(const InitArguments& arguments) {
  auto& environment = KytSdkEnvironmentControler::instance();
  environment.set_environment_type(arguments.environment_type);
  environment.save_customized_domain_if_need(arguments.domains, arguments.network_type);
  environment.detect_environment_type();
  KytSdkFrameworkHelper::init_sdk_version_info_v3(arguments.game_id, arguments.interface_version);
  environment.dump_kyt_sdk_access_info();
}

void load_configuration() {
  // If another process was replacing files, the proc loop reads the settings once more.
  if (init_conf() != 0) KytSdkCfgTask::instance().set_file_update_flags();
  KytSdkVocabularyChoice::set_is_use_enc_by_local_file();
  count(KytSdkStatId::kConfigurationRead);
}

void open_configured_log_and_bills() {
  const int32_t result = init_configured_log();
  if (result == 0) {
    KytSdkReporter::instance().set_stat(KytSdkStatId::kLogLevel, get_game_id(), 0,
                                        static_cast<uint64_t>(config()->log_config_.log_level_));
  } else {
    SDK_LOG(kLogError, "reinit log fail, ret: %d", result);
    count(KytSdkStatId::kLogNotOpened, 2);
  }
  if (init_bill() != 0) count(KytSdkStatId::kBillsNotOpened);
  if (const int32_t failure = init_monitor(); failure != 0) {
    SDK_LOG(kLogError, "init monitor recorder fail,ret: %d", failure);
  }
}

}  // namespace

int32_t inner_init(InitArguments arguments) {
  const uint32_t games_own_id = arguments.game_id;
  ProxyDomains domains;
  set_game_id(arguments.game_id);
  set_init_interface_version(arguments.interface_version);
  set_config(preliminary_conf());
  open_first_log();
  apply_local_override(&arguments, &domains);
  if (const int32_t result = check(arguments); result != 0) return result;
  const std::string token = arguments.auth_token;
  set_auth_token(token);
  SDK_LOG(kLogInfo, "init start, game_id=%u", arguments.game_id);

  choose_environment(arguments);
  load_configuration();
  open_configured_log_and_bills();
  KytSdkSoMgr::reload();
  if (const int32_t result = start_child_threads(arguments.start_proc_thread); result != 0) {
    SDK_LOG(kLogError, "start_child_threads failed, ret: %d", result);
    count(KytSdkStatId::kChildThreadsNotStarted);
    return result;
  }
  // Read now: once the library runs, the proc loop may change the LocalConfig.
  const bool is_test = get_local_config().is_test_model_;
  set_init_succ(true);

  // The library runs: from here on, an exception must not make the start fail.
  guarded([] { KytSdkEnvironmentControler::instance().dump_kyt_sdk_access_info(); });
  // This line names the id that the game gave, also if the operator's file has replaced it.
  SDK_LOG(kLogInfo, "init successful, game_id=%u, auth_token=%s", games_own_id,
          mask_token(token).c_str());
  if (is_test) SDK_LOG(kLogInfo, "test model active");
  guarded([&] { send_auth_token(token); });
  return get_frame_init_network_status();
}

}  // namespace kyt_sdk_impl::KytSdkFramework
