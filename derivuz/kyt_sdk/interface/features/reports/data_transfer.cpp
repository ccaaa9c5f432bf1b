/*
 * Checks blocks of a game's own data and hands them to one of two plugins that send them to the
 * backend. Direct transfer is reached through the public table, whose getter activates the plugin
 * first; a caller of forward_gamesvr_data must have called kyt_sdk_data_trans_plugin_init itself.
 * Both paths check the arguments, then whether the settings have closed the path, and only then
 * ask the plugin. So wrong arguments are refused even on a closed path, while good data on a
 * closed path get 0 and go nowhere.
 */
#include "derivuz/kyt_sdk/interface/features/reports/data_transfer.h"

#include "derivuz/kyt_sdk/base/settings/closed_interface.h"
#include "derivuz/kyt_sdk/interface/features/feature.h"
#include "derivuz/kyt_sdk/plugins/reports/data_trans_plugin.h"
#include "derivuz/kyt_sdk/plugins/reports/direct_trans_plugin.h"

namespace kyt_sdk_impl {
namespace {

// `init_data` is only logged. The activation is static, so all calls of the getter share one
// state.
int32_t kyt_sdk_direct_trans_init(const void* init_data) {
  static FeatureActivation activation;
  const int32_t result = activation.activate({{KytSdkPluginId::kDirectTrans}});
  if (result == 0)
    SDK_LOG(kLogInfo, "init direct trans plugin successful, init_data=%p", init_data);
  return result;
}

int32_t kyt_sdk_trans_data(const DirectTransMsg* message) {
  return at_edge([&]() -> int32_t {
    if (!message) {
      SDK_LOG_LIMITED(kLogError, "direct trans info is NULL");
      return kInvalidCall;
    }
    if (message->anti_data_len_ == 0 || !message->anti_data_) {
      SDK_LOG_LIMITED(kLogError, "direct trans info len is 0, will not trans to backend.");
      return kInvalidCall;
    }
    // This switch closes direct transfer, in spite of its name. The plugin kDataTrans is closed by
    // kInterfaceGameServerData.
    if (KytSdkFramework::if_the_interface_closed(kInterfaceDataTrans)) return 0;
    // The plugin judges the message's id and the greatest length. Its own code goes to the log,
    // and the game gets kCallFailed for each of them.
    const int32_t result = KytSdkFramework::ask<KytSdkDirectTransPlugin>(*message);
    if (result == 0) return 0;
    SDK_LOG_PLAYER_LIMITED(kLogError, KytSdkAccountAdapter::from_public(message->account),
                           "fail to report direct trans info, ret: %d", result);
    return kCallFailed;
  });
}

}  // namespace

int32_t kyt_sdk_data_trans_plugin_init() {
  static FeatureActivation activation;
  const int32_t result = activation.activate({{KytSdkPluginId::kDataTrans}});
  if (result == 0) SDK_LOG(kLogInfo, "init data_trans plugin successful");
  return result;
}

int32_t forward_gamesvr_data(const ForwardData* forward, uint32_t forward_type) {
  if (!forward) {
    SDK_LOG_LIMITED(kLogError, "forward_data is NULL");
    return kInvalidCall;
  }
  // Bound by position, so the names must follow the order of the members in ForwardData.
  const auto& [account, length, data] = *forward;
  if (!data || length == 0) {
    SDK_LOG_PLAYER_LIMITED(kLogError, account, "foward_data_=%p, data_len=%u",
                           static_cast<const void*>(data), length);
    return kInvalidCall;
  }
  if (KytSdkFramework::if_the_interface_closed(kInterfaceGameServerData)) return 0;
  SDK_LOG_PLAYER(kLogInfo, account, "[CheckPoint], recv forward_data=%p, data_len=%u",
                 static_cast<const void*>(data), length);
  DataTransMsg message = {forward_type, account, {data, length}};
  // The type and the upper limit are left to the plugin: the type 2, or 10241 bytes, passes the
  // checks above and ends as kCallFailed.
  const int32_t result = KytSdkFramework::ask<KytSdkDataTransPlugin>(message);
  if (result == 0) return 0;
  SDK_LOG_PLAYER_LIMITED(kLogError, account, "fail to forward data, ret: %d", result);
  return kCallFailed;
}

}  // namespace kyt_sdk_impl

const KytSdkTransDataInterf* kyt_sdk_get_trans_data_interf(const void* unused) {
  using namespace kyt_sdk_impl;
  static constexpr KytSdkTransDataInterf table = {kyt_sdk_trans_data};
  return at_edge([&]() -> const KytSdkTransDataInterf* {
    // The table is given out only once the plugin is active, so a game that holds it can send at
    // once.
    if (const int32_t result = kyt_sdk_direct_trans_init(unused); result != 0) {
      SDK_LOG_LIMITED(kLogError, "direct trans init fail, ret=%d", result);
      return nullptr;
    }
    SDK_LOG(kLogInfo, "[CheckPoint], init direct trans plugin successful");
    return &table;
  });
}
