// KytSdkLightFeaturePlugin asks the module "light_feature" for a light feature, which is a small
// block of data for a player's client. It writes a bill of the request and one of the answer.
#pragma once

#include <string_view>

#include "derivuz/kyt_sdk/plugins/by_module/module_plugin.h"
#include "include/kyt_sdk/light_feature.h"
#include "include/kyt_sdk/module.h"

namespace kyt_sdk_impl {

class KytSdkLightFeaturePlugin final : public ModulePlugin {
 public:
  static constexpr KytSdkPluginId kId = KytSdkPluginId::kLightFeature;
  using Message = kytsdk_so::LightFeaturePluginMsg;

  static KytSdkLightFeaturePlugin& instance();

  // Both return the module's result, or kNoLightFeature if there is no module.
  int32_t on_client_msg(void* message) override;
  int32_t on_server_msg(const ServerMsgFrame& message) override;

 private:
  KytSdkLightFeaturePlugin() : ModulePlugin(kId, kLightFeatureModule) {}
};

// Returns the name that a module has written. The module may have forgotten the NUL, or have set a
// wrong length, so at most `capacity` bytes are read: the buffer's length before the call.
std::string_view written_feature_name(const LightFeatureBuf& feature, uint32_t capacity);

}  // namespace kyt_sdk_impl
