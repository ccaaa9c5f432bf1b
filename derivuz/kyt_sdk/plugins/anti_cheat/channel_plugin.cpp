#include "derivuz/kyt_sdk/plugins/anti_cheat/channel_plugin.h"

#include "derivuz/kyt_sdk/base/log/log.h"
#include "derivuz/kyt_sdk/base/statistics/reporter.h"
#include "derivuz/kyt_sdk/framework/plugin/client_sending.h"
#include "derivuz/kyt_sdk/plugins/plugin_result.h"

namespace kyt_sdk_impl {

KytSdkChannelPlugin& KytSdkChannelPlugin::instance() {
  static KytSdkChannelPlugin* const plugin = new KytSdkChannelPlugin;
  return *plugin;
}

int32_t KytSdkChannelPlugin::init(void*) {
  if (is_inited()) SDK_LOG(kLogInfo, "channel plugin is already inited");
  set_inited();
  return 0;
}

int32_t KytSdkChannelPlugin::on_client_msg(void* message) {
  if (!is_inited()) {
    SDK_LOG(kLogError, "need init first");
    return kPluginNotInited;
  }
  if (!message) {
    SDK_LOG(kLogError, "notify_data is NULL");
    return kNoChannelMessage;
  }
  auto& sent = *static_cast<SendToClientMsg*>(message);
  if (sent.message_id_ != SendToClientMsg::kId) {
    SDK_LOG(kLogError, "invalid msg type id: %d", sent.message_id_);
    return kChannelMessageUnknown;
  }
  count(KytSdkStatId::kChannelMessages);
  const Callback send_to_client = callback();
  const int32_t result = send_to_client ? send_to_client(&sent.data_) : -1;
  if (result == 0) return 0;
  count(KytSdkStatId::kChannelMessagesFailed);
  SDK_LOG_LIMITED(kLogError, "fail to send data to game channel, ret: %d", result);
  return kGameRefusedData;
}

int32_t KytSdkChannelPlugin::on_server_msg(const ServerMsgFrame&) {
  SDK_LOG(kLogDebug, "not supported method");
  return 0;
}

int32_t KytSdkChannelPlugin::finish() {
  set_finished();
  return 0;
}

}  // namespace kyt_sdk_impl
