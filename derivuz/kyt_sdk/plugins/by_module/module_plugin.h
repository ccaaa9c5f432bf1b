// ModulePlugin: a plugin that hands its work, or a part of it, to its processing module. The plugin
// also starts without the module, which may come with a later download.
#pragma once

#include "derivuz/kyt_sdk/framework/kytsdk_so/processing_module.h"
#include "derivuz/kyt_sdk/framework/plugin/plugin.h"

namespace kyt_sdk_impl {

class ModulePlugin : public IKytSdkPlugin {
 public:
  // Both return the module's result, or 0 if there is no module.
  int32_t init(void* argument) override;
  int32_t finish() override;

 protected:
  ModulePlugin(KytSdkPluginId id, KytSdkModuleId module) : IKytSdkPlugin(id), module_(module) {}

  // Returns whether init() has succeeded. If it hasn't, this is logged.
  bool check_inited() const;

  KytSdkSoMgr::Answer pass_client_msg(void* message) const;
  KytSdkSoMgr::Answer pass_server_msg(const ServerMsgFrame& message) const;

 private:
  const KytSdkModuleId module_;
};

}  // namespace kyt_sdk_impl
