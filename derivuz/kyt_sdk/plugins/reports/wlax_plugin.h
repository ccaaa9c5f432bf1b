// KytSdkWlaxPlugin sends the lines of the game's event log to the backend, which doesn't answer.
#pragma once

#include <cstdint>
#include <string_view>

#include "derivuz/kyt_sdk/framework/plugin/feature_plugin.h"

namespace kyt_sdk_impl {

struct WlaxPluginMsg {
  // Longer texts are cut.
  static constexpr size_t kLongestName = 64;
  static constexpr size_t kLongestLine = 64511;

  uint32_t command;  // commands::kEvent or kServerApiEvent
  const AccountRecord& account;
  std::string_view name;
  std::string_view line;
};

class KytSdkWlaxPlugin final
    : public FeaturePlugin<KytSdkWlaxPlugin, KytSdkPluginId::kEventLog, WlaxPluginMsg> {
  friend FeaturePlugin;
  KytSdkWlaxPlugin();

  int32_t from_game(WlaxPluginMsg& event) override;
};

}  // namespace kyt_sdk_impl
