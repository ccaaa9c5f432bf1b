// KytSdkLightFeaturePlugin asks the module "light_feature" for a player's feature, and writes a
// bill before and after.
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

  // Both answer what the module does, or kNoLightFeature.
  int32_t on_client_msg(void* message) override;
  int32_t on_server_msg(const ServerMsgFrame& message) override;

 private:
  KytSdkLightFeaturePlugin() : ModulePlugin(kId, kLightFeatureModule) {}
};

// The name that a module has written. It may have written no NUL, and any length: nothing is read
// beyond the `capacity` that the buffer came with.
std::string_view written_feature_name(const LightFeatureBuf& feature, uint32_t capacity);

}  // namespace kyt_sdk_impl
