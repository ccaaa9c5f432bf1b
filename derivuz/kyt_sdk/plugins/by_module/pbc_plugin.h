// KytSdkPbcPlugin hands what a game knows of its clients to the module "pbc". Without the module,
// the data are counted and dropped, and the game's call succeeds.
#pragma once

#include "derivuz/kyt_sdk/plugins/by_module/module_plugin.h"
#include "include/kyt_sdk/module.h"

namespace kyt_sdk_impl {

class KytSdkPbcPlugin final : public ModulePlugin {
 public:
  static constexpr KytSdkPluginId kId = KytSdkPluginId::kPbc;
  using Message = kytsdk_so::PbcPluginMsg;

  static KytSdkPbcPlugin& instance();

  int32_t on_client_msg(void* message) override;
  int32_t on_server_msg(const ServerMsgFrame& message) override;

 private:
  KytSdkPbcPlugin() : ModulePlugin(kId, kPbcModule) {}
};

}  // namespace kyt_sdk_impl
