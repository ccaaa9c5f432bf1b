// KytSdkPbcPlugin hands what a game knows of its clients to the module "pbc". Without the module
// the data is counted and dropped, which is no failure of the game's.
#pragma once

#include "derivuz/kyt_sdk/plugins/by_module/module_plugin.h"

namespace kyt_sdk_impl {

class KytSdkPbcPlugin final : public ModulePlugin {
 public:
  static KytSdkPbcPlugin& instance();

  int32_t on_client_msg(void* message) override;  // a kytsdk_so::PbcPluginMsg
  int32_t on_server_msg(const ServerMsgFrame& message) override;

 private:
  KytSdkPbcPlugin() : ModulePlugin(KytSdkPluginId::kPbc, kPbcModule) {}
};

}  // namespace kyt_sdk_impl
