// The export of include/kyt_sdk/data_query.h.
#include "include/kyt_sdk/data_query.h"

#include <atomic>

#include "derivuz/kyt_sdk/base/settings/closed_interface.h"
#include "derivuz/kyt_sdk/interface/features/feature.h"
#include "derivuz/kyt_sdk/plugins/queries/data_query_plugin.h"

namespace kyt_sdk_impl {
namespace {

// Written during the activation and read when an answer arrives. It is atomic because these may
// happen on different threads.
std::atomic<int32_t (*)(const KytSdkQueryUserDataResult*)> query_data_result{nullptr};

// Called by the plugin with a KytSdkQueryUserDataResult. Whatever error the game's callback
// returns is logged here, and the plugin just gets -1.
int32_t query_user_data_callback(void* record) {
  const auto* const answer = static_cast<const KytSdkQueryUserDataResult*>(record);
  SDK_LOG_PLAYER(kLogDebug, KytSdkAccountAdapter::from_public(answer->account),
                 "query result: %d, type: %d, value: %u, query len: %u", answer->query_result,
                 answer->query_type, answer->query_value, answer->query_info_len);
  const int32_t result = call_game(query_data_result.load(), answer);
  if (result == 0) return 0;
  SDK_LOG_LIMITED(kLogError, "callback query_data_result_ failed, ret: %d", result);
  return -1;
}

// The callback is stored by the activation itself, not on each call, so a second getter call with
// another callback leaves the first one in place.
int32_t kyt_sdk_data_query_init(const KytSdkDataQueryInitInfo& callbacks) {
  static FeatureActivation activation;
  const int32_t result =
      activation.activate({{KytSdkPluginId::kDataQuery, query_user_data_callback}},
                          [&] { query_data_result = callbacks.query_data_result_; });
  if (result == 0) SDK_LOG(kLogInfo, "init successful");
  return result;
}

// A result of 0 means only that the plugin took the question; the answer comes later through the
// callback. A null question gives kInvalidCall, and a closed interface or a refusal by the plugin
// gives kCallFailed.
int32_t kyt_sdk_query_user_info(const DataQueryRequest* question) {
  return at_edge([&]() -> int32_t {
    if (!question) {
      SDK_LOG_LIMITED(kLogError, "invalid param");
      return kInvalidCall;
    }
    // Other functions return 0 while the settings have closed them. Here, the game would then wait
    // for an answer.
    if (KytSdkFramework::if_the_interface_closed(kInterfaceUserQuery)) return kCallFailed;
    const AccountRecord account = KytSdkAccountAdapter::from_public(question->account);
    // The role's name may be null, which %s must not get, hence or_empty.
    SDK_LOG_PLAYER(kLogDebug, account,
                   "cli_ver=%u, role_name=%s, client_ip=%u, query_type=%u, game_event=%u",
                   question->cli_ver, or_empty(question->role_name), question->client_ip,
                   question->query_type, question->game_event);
    if (const int32_t result = KytSdkFramework::ask<KytSdkDataQueryPlugin>(*question);
        result != 0) {
      SDK_LOG_PLAYER_LIMITED(kLogError, account, "query user info fail, ret=%d", result);
      return kCallFailed;
    }
    SDK_LOG_PLAYER(kLogDebug, account, "[CheckPoint], send query user info request successful");
    return 0;
  });
}

}  // namespace
}  // namespace kyt_sdk_impl

// The callback is checked before anything is activated, so a call without one returns null and
// leaves the feature free for a later, proper call. The table is static, so the game may keep the
// pointer.
const KytSdkDataQueryInterf* kyt_sdk_get_user_data_query_interf(
    const KytSdkDataQueryInitInfo* callbacks) {
  using namespace kyt_sdk_impl;
  static constexpr KytSdkDataQueryInterf table = {kyt_sdk_query_user_info};
  return at_edge([&]() -> const KytSdkDataQueryInterf* {
    if (!callbacks || !callbacks->query_data_result_) {
      SDK_LOG_LIMITED(kLogError, "invalid args");
      return nullptr;
    }
    const int32_t result = kyt_sdk_data_query_init(*callbacks);
    if (result == 0) return &table;
    SDK_LOG_LIMITED(kLogError, "user_data_query init fail, ret: %d", result);
    return nullptr;
  });
}
