// The export of include/kyt_sdk/self_check.h.
#include "include/kyt_sdk/self_check.h"

#include "derivuz/kyt_sdk/interface/features/feature.h"
#include "derivuz/kyt_sdk/uic/self_check_plugin.h"

namespace kyt_sdk_impl {
namespace {

// The activation is static, so that all calls of the getter share one.
int32_t kyt_sdk_self_check_plugin_init() {
  static FeatureActivation activation("init plugin error, ret: ");
  const int32_t result = activation.activate({{KytSdkPluginId::kSelfCheck}});
  if (result == 0) SDK_LOG(kLogInfo, "init successful");
  return result;
}

// The plugin's return value only tells whether it could answer. A check that finds something
// missing still returns 0, and its code and text are in `answer`. kFailed covers the other cases,
// such as a call after the release, where the game gets a code and a text instead of nothing.
KytSdkSelfCheckResult check_uic_plugin_ready() {
  static constexpr KytSdkSelfCheckResult kFailed = {KYT_SDK_SELF_CHECK_FAILED,
                                                    "self check plugin check fail"};
  return at_edge_or(kFailed, [] {
    KytSdkSelfCheckResult answer{};
    const int32_t result = KytSdkFramework::ask<KytSdkSCPlugin>(answer);
    if (result == 0) return answer;
    SDK_LOG_LIMITED(kLogError, "check self check fail, ret=%d", result);
    return kFailed;
  });
}

}  // namespace
}  // namespace kyt_sdk_impl

const KytSdkSelfCheckInterf* kyt_sdk_get_self_check_interf() {
  using namespace kyt_sdk_impl;
  static constexpr KytSdkSelfCheckInterf table = {check_uic_plugin_ready};
  return table_after(kyt_sdk_self_check_plugin_init, table, "init self check plugin fail ,ret: ");
}
