#include "derivuz/kyt_sdk/uic/self_check_plugin.h"

#include <cstring>
#include <string>

#include "commlib/qollib/os/file/file.h"
#include "commlib/qollib/text/bounded_copy.h"
#include "derivuz/kyt_sdk/base/settings/config_folder.h"
#include "derivuz/kyt_sdk/base/settings/configuration.h"
#include "derivuz/kyt_sdk/base/statistics/reporter.h"
#include "derivuz/kyt_sdk/framework/plugin/plugin_calls.h"
#include "derivuz/kyt_sdk/framework/plugin/plugin_mgr.h"
#include "derivuz/kyt_sdk/uic/uic_plugin.h"
#include "derivuz/kyt_sdk/uic/word_files.h"
#include "include/kyt_sdk/module_text_check.h"

namespace kyt_sdk_impl {
namespace {

using KytSdkFileUtility::kConfigFolder;

struct Finding {
  int32_t code = KYT_SDK_SELF_CHECK_READY;
  std::string text = "succ";
};

Finding check_uic_conf_ready() {
  if (QOL_OS::access(kConfigFolder, R_OK | W_OK) != 0) {
    Finding finding = {KYT_SDK_SELF_CHECK_NO_FOLDER,
                       "sdk file dir, read | write permission denied, path:"};
    finding.text += kConfigFolder;
    SDK_LOG_LIMITED(kLogError, "%s", finding.text.c_str());
    return finding;
  }
  const std::string path = kConfigFolder + current_vocabulary().name;
  if (QOL_OS::access(path, R_OK) == 0) return {};
  SDK_LOG_LIMITED(kLogError, "permission denied or vocabuary not found, uic_vocabulary_path_:%s",
                  path.c_str());
  return {KYT_SDK_SELF_CHECK_NO_WORDS, "permission denied or vocabuary not found:" + path};
}

Finding check_uic_enginx_ready() {
  UicPluginReadyInfo state{};
  UicClientMsg question = {UicMsgType::kReady, &state};
  const int32_t result = KytSdkFramework::ask<KytSdkUicPlugin>(question);
  if (result != 0) {
    SDK_LOG_LIMITED(kLogError, "on_client_msg proc fail, err=%d", result);
    return {KYT_SDK_SELF_CHECK_FAILED, "call uic check plugin api error"};
  }
  SDK_LOG(kLogDebug, "check info, code:%d |%.*s", state.not_ready,
          static_cast<int>(sizeof(state.reason)), state.reason);
  if (!state.not_ready) return {};
  const bool loaded = strncmp(state.reason, kNoWords, sizeof(kNoWords)) == 0;
  return {KYT_SDK_SELF_CHECK_NO_WORDS, loaded ? "the vocabulary is empty or can't be deciphered"
                                              : "uic plugin loading , not ready"};
}

Finding do_check_uic_plugin_ready() {
  constexpr auto kTextCheck = static_cast<int32_t>(KytSdkPluginId::kUserInputCheck);
  if (!KytSdkPluginMgr::instance().get_active_plugin(kTextCheck)) {
    return {KYT_SDK_SELF_CHECK_NO_TEXT_CHECK,
            "uic plugin is not activated, please check if init uic plugin succ or not?"};
  }
  if (Finding files = check_uic_conf_ready(); files.code != 0) {
    SDK_LOG_LIMITED(kLogError, "check_uic_conf_ready fail: ret:%d | %s", files.code,
                    files.text.c_str());
    return files;
  }
  Finding engine = check_uic_enginx_ready();
  if (engine.code != 0) {
    SDK_LOG_LIMITED(kLogError, "check_uic_enginx_ready fail: ret:%d | %s", engine.code,
                    engine.text.c_str());
  }
  return engine;
}

Finding check_uic_plugin_ready() {
  if (KytSdkFramework::get_self_check_if_close()) return {.text = "close check"};
  Finding finding = do_check_uic_plugin_ready();
  if (finding.code != 0) {
    SDK_LOG_LIMITED(kLogError, "check plugin ready fail, ret:%d | %s", finding.code,
                    finding.text.c_str());
  }
  SDK_LOG(kLogDebug, "check uic plugin ready: ret:%d | %s", finding.code, finding.text.c_str());
  return finding;
}

}  // namespace

KytSdkSCPlugin::KytSdkSCPlugin()
    : FeaturePlugin({.not_inited = -1, .no_message = 1, .no_message_text = "notify_data is NULL"}) {
}

int32_t KytSdkSCPlugin::init(void* argument) {
  SDK_LOG(kLogInfo, "self check plugin init succ");
  return FeaturePlugin::init(argument);
}

int32_t KytSdkSCPlugin::from_game(KytSdkSelfCheckResult& answer) {
  const Finding finding = check_uic_plugin_ready();
  answer.code = finding.code;
  QOL_LIB::bounded_strcpy(answer.text, finding.text.c_str());
  count(finding.code == 0 ? KytSdkStatId::kSelfChecksPassed : KytSdkStatId::kSelfChecksFailed,
        finding.code);
  return 0;
}

}  // namespace kyt_sdk_impl
