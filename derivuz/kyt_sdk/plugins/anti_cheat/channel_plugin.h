// KytSdkChannelPlugin hands the game the backend's data for its players' clients.
//
// KytSdkCommSvc::send_data_to_client() brings the data (framework/plugin/client_sending.h), and the
// plugin's callback() gets them as ClientData. What the library itself has to tell a client doesn't
// pass this plugin: that is sent by send_data_to_client_directly().
#pragma once

#include "derivuz/kyt_sdk/framework/plugin/client_sending.h"
#include "derivuz/kyt_sdk/framework/plugin/feature_plugin.h"

namespace kyt_sdk_impl {

class KytSdkChannelPlugin final
    : public FeaturePlugin<KytSdkChannelPlugin, KytSdkPluginId::kChannel, SendToClientMsg> {
 public:
  int32_t init(void* argument) override;

 private:
  friend FeaturePlugin;
  KytSdkChannelPlugin();

  int32_t from_game(SendToClientMsg& sent) override;
};

}  // namespace kyt_sdk_impl
