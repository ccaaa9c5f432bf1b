// KytSdkChannelPlugin: the one door through which bytes for a player's client reach the game.
//
// KytSdkCommSvc::send_data_to_client() brings them (framework/plugin/client_sending.h); the
// callback of the plugin's activation takes them, as ClientData.
#pragma once

#include "derivuz/kyt_sdk/framework/plugin/plugin.h"

namespace kyt_sdk_impl {

class KytSdkChannelPlugin final : public IKytSdkPlugin {
 public:
  static KytSdkChannelPlugin& instance();

  int32_t init(void* argument) override;
  int32_t on_client_msg(void* message) override;  // a SendToClientMsg
  int32_t on_server_msg(const ServerMsgFrame& message) override;
  int32_t finish() override;

 private:
  KytSdkChannelPlugin() : IKytSdkPlugin(KytSdkPluginId::kChannel) {}
};

}  // namespace kyt_sdk_impl
