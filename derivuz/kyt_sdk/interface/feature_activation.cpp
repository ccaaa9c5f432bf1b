#include "derivuz/kyt_sdk/interface/feature_activation.h"

#include <vector>

#include "derivuz/kyt_sdk/base/log/log.h"
#include "derivuz/kyt_sdk/framework/plugin/plugin_calls.h"
#include "derivuz/kyt_sdk/interface/at_edge.h"

namespace kyt_sdk_impl {

int32_t FeatureActivation::init_plugins(std::initializer_list<Plugin> plugins,
                                        const char* function) {
  std::vector<PluginInitData> data;
  for (const Plugin& plugin : plugins)
    data.push_back({static_cast<uint32_t>(plugin.id), plugin.callback, plugin.argument});
  const int32_t result =
      KytSdkFramework::init_plugins(data.data(), static_cast<uint32_t>(data.size()));
  if (result == 0) return 0;
  uint32_t quiet_seconds = 0;  // admit() needs it; it isn't logged here
  if (failures_.admit(&quiet_seconds)) SDK_LOG_AS(kLogError, function, "%s%d", failure_, result);
  return kCallFailed;
}

}  // namespace kyt_sdk_impl
