#include "derivuz/kyt_sdk/interface/text_check/text_check.h"

#include "derivuz/kyt_sdk/base/log/log.h"
#include "derivuz/kyt_sdk/base/sdk_state.h"
#include "derivuz/kyt_sdk/framework/plugin/plugin_calls.h"
#include "derivuz/kyt_sdk/interface/at_edge.h"
#include "derivuz/kyt_sdk/interface/feature_activation.h"
#include "derivuz/kyt_sdk/interface/text_check/from_game/input.h"
#include "derivuz/kyt_sdk/interface/text_check/from_game/param.h"
#include "derivuz/kyt_sdk/uic/uic_plugin.h"

namespace kyt_sdk_impl {
namespace {

constexpr uint32_t kLongestName = 1023;

// What happens to the game's record if the plugin could not judge the name. kWriteAnswer writes
// into the record all the same: "dirty" without a vocabulary, and "clean" if there is no plugin.
enum class WhenRefused { kLeaveRecord, kWriteAnswer };

int32_t judge_name(KytSdkUicNameUserInputInfo* name, WhenRefused when_refused,
                   const char* function = calling_function()) {
  const auto judge = [&]() -> int32_t {
    if (!name || !name->msg) {
      SDK_LOG_AS_LIMITED(kLogError, function, "invalid args, input_info=%p",
                         static_cast<void*>(name));
      return kInvalidCall;
    }
    if (name->msg_len > kLongestName) {
      SDK_LOG_AS_LIMITED(kLogError, function, "invalid msg len: %u", name->msg_len);
      return kInvalidCall;
    }
    SDK_LOG_AS(kLogDebug, function, "recv msg len: %u, door level: %d, if replace: %d",
               name->msg_len, name->door_level, name->if_replace);

    KytSdkUicNameCheckInfo check = KytSdkUicParamAdapter::adapt_uic_input_name_info(*name);
    const int32_t result = send_to_uic_plugin(UicMsgType::kName, &check, function);
    if (result != 0 && when_refused == WhenRefused::kLeaveRecord) return result;
    name->msg_result_flag = check.msg_result_flag_;
    name->msg_len = check.msg_len_;
    name->dirty_level = check.dirty_level_;
    return result;
  };
  return at_edge(judge, function);
}

// Whether the answer stands in a record when the call returns. Such a call has to fail after the
// release: if it returned 0, the game would read a record that nobody has filled, and take it for a
// clean verdict. All other calls return 0 then, and no verdict follows.
bool is_answered_at_once(UicMsgType type) {
  return type == UicMsgType::kName || type == UicMsgType::kReady ||
         type == UicMsgType::kIsolatedV4Local || type == UicMsgType::kIsolatedV5ExLocal;
}

// Takes a verdict that a module gives in the library's place. The module may still be at work after
// the release, but then the game must not be called any more.
int32_t take_verdict_of_module(const KytSdkUicCallbackInfo* verdict) {
  if (!KytSdkFramework::if_init_succ()) return kCallFailed;
  return uic_plugin_comm_callback(const_cast<KytSdkUicCallbackInfo*>(verdict));
}

}  // namespace

int32_t kyt_sdk_uic_init(const VerdictRoutes& routes) {
  static UicInitRecord for_module = {take_verdict_of_module};
  static FeatureActivation activation("init plugin error, ret: ");
  const int32_t result = activation.activate(
      {{KytSdkPluginId::kUserInputCheck, uic_plugin_comm_callback, &for_module}},
      [&] { uic_callback = &routes; });
  if (result == 0) SDK_LOG(kLogInfo, "init successful");
  return result;
}

int32_t kyt_sdk_uic_check_input(KytSdkUicInputInfo* input, UicMsgType type) {
  const int32_t result =
      type == UicMsgType::kMultiText ? check_multi_text_param(input) : check_param(input);
  if (result != 0) {
    SDK_LOG_LIMITED(kLogError, "check param error, ret=%d", result);
    return kInvalidCall;
  }
  return send_to_uic_plugin(type, input);
}

int32_t send_to_uic_plugin(UicMsgType type, void* record, const char* function) {
  UicClientMsg message = {type, record};
  const int32_t result = is_answered_at_once(type)
                             ? KytSdkFramework::ask<KytSdkUicPlugin>(message)
                             : KytSdkFramework::tell<KytSdkUicPlugin>(message);
  if (result == 0) return 0;
  SDK_LOG_AS_LIMITED(kLogError, function, "on_client_msg fail. err=%d", result);
  return kTextRefused;
}

int32_t kyt_sdk_uic_check_plugin_ready(UicPluginReadyInfo* ready) {
  if (!ready) {
    SDK_LOG(kLogError, "invalid args, no input_info");
    return kInvalidCall;
  }
  return send_to_uic_plugin(UicMsgType::kReady, ready);
}

int32_t kyt_sdk_uic_judge_input_name(KytSdkUicNameUserInputInfo* name) {
  return judge_name(name, WhenRefused::kLeaveRecord);
}

int32_t kyt_sdk_uic_judge_input_name_v4(KytSdkUicNameUserInputInfo* name) {
  return judge_name(name, WhenRefused::kWriteAnswer);
}

int32_t kyt_sdk_uic_check_input_multi_text(const KytSdkUicMultiTextUserInputInfo* texts) {
  return at_edge([&]() -> int32_t {
    if (!texts) return kInvalidCall;
    KytSdkUicInputInfo input = KytSdkUicParamAdapter::adapt_uic_input_multi_text_info(*texts);
    return kyt_sdk_uic_check_input(&input, UicMsgType::kMultiText);
  });
}

}  // namespace kyt_sdk_impl
