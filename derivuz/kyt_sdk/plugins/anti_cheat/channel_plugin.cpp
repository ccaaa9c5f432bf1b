#include "derivuz/kyt_sdk/plugins/anti_cheat/channel_plugin.h"

#include "derivuz/kyt_sdk/base/log/log.h"
#include "derivuz/kyt_sdk/base/statistics/reporter.h"
#include "derivuz/kyt_sdk/plugins/plugin_result.h"

namespace kyt_sdk_impl {

KytSdkChannelPlugin::KytSdkChannelPlugin()
    : FeaturePlugin({.not_inited = kPluginNotInited,
                     .no_message = kNoChannelMessage,
                     .no_message_text = "notify_data is NULL"}) {}

int32_t KytSdkChannelPlugin::init(void* argument) {
  if (is_inited()) SDK_LOG(kLogInfo, "channel plugin is already inited");
  return FeaturePlugin::init(argument);
}

int32_t KytSdkChannelPlugin::from_game(SendToClientMsg& sent) {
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

}  // namespace kyt_sdk_impl
