#include "derivuz/kyt_sdk/framework/plugin/plugin_calls.h"

#include <span>

#include "derivuz/kyt_sdk/base/log/log.h"
#include "derivuz/kyt_sdk/base/result_code.h"
#include "derivuz/kyt_sdk/base/sdk_state.h"
#include "derivuz/kyt_sdk/base/statistics/reporter.h"
#include "derivuz/kyt_sdk/framework/plugin/plugin_mgr.h"

namespace kyt_sdk_impl::KytSdkFramework {

int32_t init_plugins(const PluginInitData* plugins, uint32_t count) {
  if (!if_init_succ()) {
    SDK_LOG_LIMITED(kLogError, "kyt_sdk never init succ");
    return kNeverInitialised;
  }
  if (!plugins || count == 0) {
    SDK_LOG(kLogError, "plugin_init_data_table is NULL or plugin_count <= 0");
    return kInvalidInitArgument;
  }
  auto& manager = KytSdkPluginMgr::instance();
  if (const int32_t result = manager.check_plugins(); result != 0) {
    SDK_LOG(kLogError, "some plugins register error, ret: %d", result);
    return result;
  }
  for (const PluginInitData& plugin : std::span(plugins, count)) {
    const int32_t result =
        manager.activate_plugin(plugin.plugin_id, plugin.callback, plugin.argument);
    if (result != 0) {
      SDK_LOG_LIMITED(kLogError, "fail to activate plugin: %d, ret: %d", plugin.plugin_id, result);
      return result;
    }
  }
  SDK_LOG(kLogInfo, "init plugins success, cnt: %u", count);
  return 0;
}

int32_t ask_plugin(KytSdkPluginId plugin_id, void* message) {
  const auto id = static_cast<uint32_t>(plugin_id);
  count(KytSdkStatId::kClientMessages, id);
  if (!if_init_succ()) {
    SDK_LOG_LIMITED(kLogError, "kyt_sdk never init succ");
    return kNeverInitialised;
  }
  IKytSdkPlugin* const plugin =
      KytSdkPluginMgr::instance().get_active_plugin(static_cast<int32_t>(id));
  if (!plugin) {
    count(KytSdkStatId::kMessagesWithoutPlugin, id);
    return kPluginNotActive;
  }
  const int32_t result = plugin->on_client_msg(message);
  if (result == 0) return 0;
  SDK_LOG_LIMITED(kLogError, "plugin %d proc client data failed, ret=%d", id, result);
  count(KytSdkStatId::kClientMessagesFailed, id);
  return kPluginClientMsgFailed;
}

int32_t on_client_msg(const PluginClientMsg* message) {
  if (!message) return kBadArgument;
  const int32_t result = ask_plugin(KytSdkPluginId{message->plugin_id}, message->message);
  return result == kNeverInitialised ? 0 : result;
}

}  // namespace kyt_sdk_impl::KytSdkFramework
