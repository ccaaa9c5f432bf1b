// Threads of the game bring texts here, and the thread that drives proc has them answered. A
// release may stop the plugin at the same time, and the end of the process may finish it. The
// plugin holds no lock while it handles a text, since each of its parts has its own. The parts live
// as long as the process. So if a release overtakes a call, the call finds them empty, but not
// destroyed. Later texts don't come here: after a release, ask_plugin() refuses them.
//
// start_mutex_ lets only one thread at a time start the check. finish() doesn't wait for it: the
// thread that ends the process may be the one that holds it, in a signal handler.
#include "derivuz/kyt_sdk/uic/uic_plugin.h"

#include <chrono>
#include <cstring>

#include "commlib/comm/frame/app_frame.h"
#include "commlib/qollib/os/time/clock.h"
#include "derivuz/kyt_sdk/base/log/log.h"
#include "derivuz/kyt_sdk/base/process/guarded.h"
#include "derivuz/kyt_sdk/base/settings/configuration.h"
#include "derivuz/kyt_sdk/base/statistics/reporter.h"
#include "derivuz/kyt_sdk/framework/kytsdk_so/processing_module.h"
#include "derivuz/kyt_sdk/protocol/commands.h"
#include "derivuz/kyt_sdk/uic/backend/src_check_handler.h"
#include "derivuz/kyt_sdk/uic/backend/src_multi_text_handler.h"
#include "derivuz/kyt_sdk/uic/local/name_check.h"
#include "derivuz/kyt_sdk/uic/message_statistics.h"
#include "derivuz/kyt_sdk/uic/readiness.h"

namespace kyt_sdk_impl {
namespace {

bool is_known(UicMsgType type) {
  constexpr auto kGap = static_cast<UicMsgType>(5);  // no type has this number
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

}  // namespace

KytSdkUicPlugin& KytSdkUicPlugin::instance() {
  static auto* const self = new KytSdkUicPlugin;  // never deleted: the game may always call
  return *self;
}

int32_t KytSdkUicPlugin::init(void* argument) {
  const std::lock_guard guard(start_mutex_);
  if (is_inited()) {
    SDK_LOG(kLogInfo, "already inited");
    return 0;
  }
  // The library's own check starts also if a module has taken over the check: it judges the texts
  // that come while the module is replaced, or after it was withdrawn.
  if (const auto answer = KytSdkSoMgr::proc_init(kTextCheckModule, argument)) {
    SDK_LOG(kLogInfo, "so init() result: %d", *answer);
  }
  if (const int32_t result = check_readiness(current_vocabulary().name); result != 0) return result;

  // No step behind this one may fail. This one starts a loader, and nobody would stop the loader of
  // a plugin that doesn't become active.
  if (word_files_.init() != 0) {
    SDK_LOG(kLogError, "check_engine_ init failed");
    return -1;
  }
  logged_timeout_ = KytSdkFramework::get_uic_backend_check_timeout();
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
  // The record of every type but kName and kReady.
  auto* const input = static_cast<KytSdkUicInputInfo*>(message.record);
  switch (message.type) {
    case UicMsgType::kName:
      return handle_user_name_info(check_engine_,
                                   static_cast<KytSdkUicNameCheckInfo*>(message.record));
    case UicMsgType::kReady:
      return handle_get_check_uic_plugin_ready(static_cast<UicPluginReadyInfo*>(message.record));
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
    case UicMsgType::kIsolatedLocal:
    case UicMsgType::kIsolatedV5ExLocal:
    case UicMsgType::kIsolatedV4Local:
      return input_handler_.handle_local_check_ip_isolate(input);
  }
  return -1;
}

int32_t KytSdkUicPlugin::handle_get_check_uic_plugin_ready(UicPluginReadyInfo* ready) const {
  *ready = {};
  const int32_t words = check_engine_.get_engine_word_num();
  if (words > 0) return 0;
  ready->not_ready = 1;
  strcpy(ready->reason, words == 0 ? kNoWords : "engine loading");
  return 0;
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
  int32_t result = -1;
  switch (const uint32_t command = message.frame->frame_command_) {
    case commands::kTextReply:
      result = SrcCheckHandler::handle_chat_user_input_src_rsp(*message.frame, backend_verdicts_,
                                                               &user_input_mgr_);
      if (result != 0) {
        SDK_LOG_LIMITED(kLogError, "user_input_mgr_.handle_chat_user_input_src_rsp failed, ret %d",
                        result);
      }
      count_result(result, KytSdkStatId::kTextRepliesTaken, KytSdkStatId::kTextRepliesFailed,
                   microseconds_since(start));
      break;
    case commands::kMultiTextReply:
      result = SrcMultiTextHandler::handle_multi_text_input_src_rsp(
          *message.frame, backend_verdicts_, &user_input_mgr_);
      if (result != 0) {
        SDK_LOG_LIMITED(kLogError, "handle_multi_text_input_src_rsp failed, ret %d", result);
      }
      count_result(result, KytSdkStatId::kMultiTextRepliesTaken,
                   KytSdkStatId::kMultiTextRepliesFailed, microseconds_since(start));
      break;
    default:
      SDK_LOG_LIMITED(kLogError, "recv error cmd %u", command);
      count(KytSdkStatId::kTextRepliesUnknown, command);
  }
  return result == 0 ? 0 : -1;
}

int32_t KytSdkUicPlugin::update_conf() {
  if (!is_inited()) {
    SDK_LOG(kLogError, "built-in uic plugin not inited");
    return init(nullptr);
  }
  word_files_.update_conf();
  const uint32_t timeout = KytSdkFramework::get_uic_backend_check_timeout();
  const uint32_t before = logged_timeout_.exchange(timeout);
  // This is no error. The line has this level so that the log shows it by default.
  SDK_LOG(kLogError, "reload timeout succ, before = %u, after = %u", before, timeout);
  return 0;
}

void KytSdkUicPlugin::proc() {
  if (!is_inited()) return;
  guarded([this] { word_files_.proc(); });  // texts are answered even if this throws
  dump_if_due();
  input_handler_.expire_user_input();
}

void KytSdkUicPlugin::dump_if_due() {
  if (!KytSdkFramework::if_dump_user_input_info()) return;
  const QOL_Time_Value now = QOL_OS::get_uptime();
  const std::chrono::seconds interval(KytSdkFramework::get_dump_user_input_interval());
  if ((now - last_dump_).duration() <= interval) return;
  last_dump_ = now;
  user_input_mgr_.dump_user_input_info();
}

int32_t KytSdkUicPlugin::stop() {
  word_files_.stop();
  user_input_mgr_.release();
  SDK_LOG(kLogInfo, "succ stop plugin");
  return 0;
}

int32_t KytSdkUicPlugin::finish() {
  if (const auto answer = KytSdkSoMgr::proc_finish(kTextCheckModule)) {
    SDK_LOG(kLogDebug, "so fini() result: %d", *answer);
  }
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
