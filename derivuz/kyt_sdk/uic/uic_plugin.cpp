#include "derivuz/kyt_sdk/uic/uic_plugin.h"

#include <cstring>

#include "commlib/comm/frame/app_frame.h"
#include "commlib/qollib/os/time/clock.h"
#include "derivuz/kyt_sdk/base/log/log.h"
#include "derivuz/kyt_sdk/base/process/guarded.h"
#include "derivuz/kyt_sdk/base/settings/configuration.h"
#include "derivuz/kyt_sdk/base/statistics/reporter.h"
#include "derivuz/kyt_sdk/framework/kytsdk_so/processing_module.h"
#include "derivuz/kyt_sdk/framework/update/vocabulary_choice.h"
#include "derivuz/kyt_sdk/uic/backend/src_check_handler.h"
#include "derivuz/kyt_sdk/uic/backend/src_multi_text_handler.h"
#include "derivuz/kyt_sdk/uic/backend/text_conversion.h"
#include "derivuz/kyt_sdk/uic/client_msg_stat.h"
#include "derivuz/kyt_sdk/uic/engine/time_bucket.h"
#include "derivuz/kyt_sdk/uic/local/name_check.h"
#include "derivuz/kyt_sdk/uic/readiness.h"

namespace kyt_sdk_impl {
namespace {

VocabularyFile current_vocabulary() {
  const bool encrypted = KytSdkVocabularyChoice::is_use_enc_vocabulary();
  return {KytSdkFramework::get_vocabulary_path(encrypted), encrypted};
}

UicCheckSettings current_settings() {
  return {.user_input_code_ = get_text_encoding(),
          .if_shield_when_reload_ = KytSdkFramework::if_shield_when_reload(),
          .if_conv_error_punish_ = KytSdkFramework::is_conv_error_punish(),
          .exclude_check_english_ = KytSdkFramework::is_exclude_check_english(),
          .exclude_check_chinese_ = KytSdkFramework::is_exclude_check_chinese(),
          .exclude_check_mixture_ = KytSdkFramework::is_exclude_check_mixture()};
}

bool is_known(UicMsgType type) {
  constexpr auto kGap = static_cast<UicMsgType>(5);
  return type <= UicMsgType::kIsolatedV4Local && type != kGap;
}

void log_missing_record(UicMsgType type) {
  if (type == UicMsgType::kName) {
    SDK_LOG_BARE_LIMITED(kLogError, "KytSdkUicPlugin::handle_user_name_input invalid args");
  } else if (type == UicMsgType::kCategory) {
    SDK_LOG_LIMITED(kLogError, "invalid args, input_info=(nil)");
  } else {
    SDK_LOG_LIMITED(kLogError, "%s", type == UicMsgType::kReady ? "input param null" : "null ptr");
  }
}

uint64_t microseconds_since(QOL_Time_Value start) {
  return (QOL_OS::get_uptime() - start).to_usec();
}

}  // namespace

KytSdkUicPlugin& KytSdkUicPlugin::instance() {
  static auto* const self = new KytSdkUicPlugin;  // threads of the game may always call
  return *self;
}

KytSdkUicPlugin::KytSdkUicPlugin()
    : IKytSdkPlugin(KytSdkPluginId::kUserInputCheck),
      check_engine_([](uint32_t stat_id, uint32_t sub_id) {
        count(static_cast<KytSdkStatId>(stat_id), sub_id);
      }) {}

int32_t KytSdkUicPlugin::init(void* argument) {
  const std::lock_guard guard(start_mutex_);
  if (is_inited()) {
    SDK_LOG(kLogInfo, "already inited");
    return 0;
  }
  if (const auto answer = KytSdkSoMgr::proc_init(kTextCheckModule, argument)) {
    SDK_LOG(kLogInfo, "so init() result: %d", *answer);
  }
  const VocabularyFile vocabulary = current_vocabulary();
  if (const int32_t result = check_readiness(vocabulary.name); result != 0) return result;

  const std::string special_words = KytSdkFramework::get_special_words_path();
  vocabulary_.check_update(vocabulary.name);
  special_words_.check_update(special_words);
  vocabulary_.commit_update();
  special_words_.commit_update();
  // Last of what can fail: nobody would stop the loader of a plugin that never became active.
  if (check_engine_.init(vocabulary, special_words, current_settings()) != 0) {
    SDK_LOG(kLogError, "check_engine_ init failed");
    return -1;
  }
  told_timeout_ = KytSdkFramework::get_uic_backend_check_timeout();
  callback_executor_.set_callback(callback());
  set_inited();
  return 0;
}

int32_t KytSdkUicPlugin::on_client_msg(void* data) {
  if (!data) {
    SDK_LOG_LIMITED(kLogError, "invalid args");
    return -1;
  }
  if (const auto answer = KytSdkSoMgr::proc_client_msg(kTextCheckModule, data)) {
    SDK_LOG(kLogDebug, "so on_client_msg() result: %d", *answer);
    return *answer;
  }

  const auto& message = *static_cast<const UicClientMsg*>(data);
  SDK_LOG(kLogDebug, "use build-in uic, recv interface type: %d", static_cast<int>(message.type));
  count(KytSdkStatId::kTextMessages, static_cast<uint32_t>(message.type));
  if (!is_inited()) {
    SDK_LOG_LIMITED(kLogError, "built-in uic plugin not inited");
    if (const int32_t result = init(nullptr); result != 0) {
      SDK_LOG_LIMITED(kLogError, "built-in uic plugin init fail, ret: %d", result);
      return -7;
    }
  }
  if (!is_known(message.type)) {
    SDK_LOG_LIMITED(kLogError, "invalid uic interface type: %u",
                    static_cast<uint32_t>(message.type));
    count(KytSdkStatId::kTextMessagesInvalid);
    return -1;
  }
  if (!message.record) {
    log_missing_record(message.type);
    return -1;
  }
  const QOL_Time_Value start = QOL_OS::get_uptime();
  const int32_t result = handle(message);
  count_client_msg(message, result, microseconds_since(start));
  return result;
}

int32_t KytSdkUicPlugin::handle(const UicClientMsg& message) {
  switch (message.type) {
    case UicMsgType::kName:
      return handle_user_name_info(check_engine_,
                                   static_cast<KytSdkUicNameCheckInfo*>(message.record));
    case UicMsgType::kReady:
      return handle_get_check_uic_plugin_ready(static_cast<UicPluginReadyInfo*>(message.record));
    default:
      return handle_text(message.type, static_cast<KytSdkUicInputInfo*>(message.record));
  }
}

int32_t KytSdkUicPlugin::handle_get_check_uic_plugin_ready(UicPluginReadyInfo* ready) const {
  *ready = {};
  if (!check_engine_.is_main_engine_ready()) {
    ready->not_ready = 1;
    strcpy(ready->reason, "engine loading");
  }
  return 0;
}

int32_t KytSdkUicPlugin::handle_text(UicMsgType type, KytSdkUicInputInfo* input) {
  switch (type) {
    case UicMsgType::kText:
    case UicMsgType::kChat:
      return input_handler_.handle_user_input_info(input);
    case UicMsgType::kCategory:
      return input_handler_.handle_chat_user_category(input);
    case UicMsgType::kMultiText:
      return input_handler_.handle_user_multi_text_info(input);
    case UicMsgType::kIsolated:
    case UicMsgType::kIsolatedV5Ex:
    case UicMsgType::kIsolatedV4:
      return input_handler_.handle_user_input_info_ip_isolate(input);
    default:
      return input_handler_.handle_local_check_ip_isolate(input);
  }
}

int32_t KytSdkUicPlugin::on_server_msg(const ServerMsgFrame& message) {
  if (const auto answer = KytSdkSoMgr::proc_server_msg(kTextCheckModule, message)) {
    SDK_LOG(kLogDebug, "so on_server_msg() result: %d", *answer);
    return *answer;
  }
  if (!is_inited()) {
    SDK_LOG_LIMITED(kLogError, "built-in uic plugin not inited");
    return -1;
  }
  const QOL_Time_Value start = QOL_OS::get_uptime();
  const auto conclude = [&](int32_t result, KytSdkStatId taken, KytSdkStatId failed) {
    result == 0 ? count(taken, get_time_bucket(microseconds_since(start))) : count(failed, result);
    return result == 0 ? 0 : -1;
  };
  switch (const uint32_t command = message.frame->frame_command_) {
    case SrcCheckHandler::kReplyCommand: {
      const int32_t result = SrcCheckHandler::handle_chat_user_input_src_rsp(
          *message.frame, backend_verdicts_, &user_input_mgr_);
      if (result != 0) {
        SDK_LOG_LIMITED(kLogError, "user_input_mgr_.handle_chat_user_input_src_rsp failed, ret %d",
                        result);
      }
      return conclude(result, KytSdkStatId::kTextRepliesTaken, KytSdkStatId::kTextRepliesFailed);
    }
    case SrcMultiTextHandler::kReplyCommand: {
      const int32_t result = SrcMultiTextHandler::handle_multi_text_input_src_rsp(
          *message.frame, backend_verdicts_, &user_input_mgr_);
      if (result != 0) {
        SDK_LOG_LIMITED(kLogError, "handle_multi_text_input_src_rsp failed, ret %d", result);
      }
      return conclude(result, KytSdkStatId::kMultiTextRepliesTaken,
                      KytSdkStatId::kMultiTextRepliesFailed);
    }
    default:
      SDK_LOG_LIMITED(kLogError, "recv error cmd %u", command);
      count(KytSdkStatId::kTextRepliesUnknown, command);
      return -1;
  }
}

int32_t KytSdkUicPlugin::update_conf() {
  if (!is_inited()) {
    SDK_LOG(kLogError, "built-in uic plugin not inited");
    return init(nullptr);
  }
  check_engine_.set_settings(current_settings());
  reload_vocabulary();
  reload_special_words();
  const uint32_t timeout = KytSdkFramework::get_uic_backend_check_timeout();
  SDK_LOG(kLogError, "reload timeout succ, before = %u, after = %u",
          told_timeout_.exchange(timeout), timeout);
  return 0;
}

void KytSdkUicPlugin::reload_vocabulary() {
  const std::lock_guard guard(start_mutex_);
  const VocabularyFile vocabulary = current_vocabulary();
  const bool replaced = vocabulary_.check_update(vocabulary.name);
  if (vocabulary_.was_missing())
    SDK_LOG(kLogError, "vocabulary_path_ not existed: %s", vocabulary.name.c_str());
  vocabulary_waits_ = replaced && !check_engine_.can_reload_backup();
  if (replaced && !vocabulary_waits_) {
    if (check_engine_.reload(vocabulary) == 0) {
      vocabulary_.commit_update();
    } else {
      SDK_LOG(kLogError, "check_engine_->reload failed, vocabulary_path: %s",
              vocabulary.name.c_str());
    }
  }
}

void KytSdkUicPlugin::reload_special_words() {
  const std::lock_guard guard(start_mutex_);
  const std::string special_words = KytSdkFramework::get_special_words_path();
  if (special_words_.check_update(special_words)) {
    if (check_engine_.reload_special_words(special_words) == 0) {
      special_words_.commit_update();
    } else {
      SDK_LOG(kLogError, "reload_special_words_pathy failed, file: %s", special_words.c_str());
    }
  } else if (special_words_.was_missing()) {
    SDK_LOG(kLogError, "special_words_path_ not existed: %s", special_words.c_str());
  }
}

void KytSdkUicPlugin::proc() {
  if (!is_inited()) return;
  if (vocabulary_waits_ && check_engine_.can_reload_backup()) reload_vocabulary();
  guarded([this] { check_engine_.repeat_failed_loads(); });
  check_engine_stat();
  dump_if_due();
  input_handler_.expire_user_input();
}

// Without words every text is dirty, so an empty engine tries again to load some.
void KytSdkUicPlugin::check_engine_stat() {
  if (KytSdkFramework::if_return_timeout_err_code() ||
      !KytSdkFramework::if_check_engine_empty_and_reload()) {
    return;
  }
  const uint64_t now = QOL_OS::get_uptime().seconds();
  if (now <= last_engine_check_ + KytSdkFramework::get_check_engine_interval()) return;
  last_engine_check_ = now;
  const int32_t words = check_engine_.get_engine_word_num();
  if (words < 0) SDK_LOG(kLogInfo, "check engine is loading,so don't check");
  if (words > 0) SDK_LOG(kLogInfo, "main engine word num: %d,no need reload", words);
  if (words != 0) return;
  SDK_LOG(kLogInfo, "main engine word num is empty,start reload");
  const int32_t result = check_engine_.reload(current_vocabulary());
  if (result != 0) SDK_LOG(kLogError, "check engine reload error,ret: %d", result);
}

void KytSdkUicPlugin::dump_if_due() {
  if (!KytSdkFramework::if_dump_user_input_info()) return;
  const int64_t now = QOL_OS::get_uptime().to_msec();
  if (now - last_dump_ <= KytSdkFramework::get_dump_user_input_interval()) return;
  last_dump_ = now;
  user_input_mgr_.dump_user_input_info();
}

int32_t KytSdkUicPlugin::stop() {
  const std::lock_guard guard(start_mutex_);
  check_engine_.stop();
  user_input_mgr_.release();
  SDK_LOG(kLogInfo, "succ stop plugin");
  return 0;
}

int32_t KytSdkUicPlugin::finish() {
  if (const auto answer = KytSdkSoMgr::proc_finish(kTextCheckModule)) {
    SDK_LOG(kLogDebug, "so fini() result: %d", *answer);
  }
  const std::lock_guard guard(start_mutex_);
  if (!is_inited()) {
    SDK_LOG(kLogInfo, "built-in uic plugin not inited ");
    return 0;
  }
  set_finished();
  user_input_mgr_.release();
  check_engine_.release();
  SDK_LOG(kLogInfo, "succ finish plugin");
  return 0;
}

}  // namespace kyt_sdk_impl
