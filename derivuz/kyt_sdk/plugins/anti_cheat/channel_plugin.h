// KytSdkChannelPlugin: the one door through which bytes for a player's client reach the game.
//
// KytSdkCommSvc::send_data_to_client() brings them (framework/plugin/client_sending.h); the
// callback of the plugin's activation takes them, as ClientData.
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
