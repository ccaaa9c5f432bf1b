// KytSdkDirectTransPlugin sends data of the game as if a player's client had sent them through
// the game's channel. Nothing comes back.
#pragma once

#include <cstdint>

#include "derivuz/kyt_sdk/framework/plugin/feature_plugin.h"
#include "include/kyt_sdk/direct_transfer.h"

namespace kyt_sdk_impl {

class KytSdkDirectTransPlugin final
    : public FeaturePlugin<KytSdkDirectTransPlugin, KytSdkPluginId::kDirectTrans,
                           const DirectTransMsg> {
  friend FeaturePlugin;
  KytSdkDirectTransPlugin();

  int32_t from_game(const DirectTransMsg& message) override;
};

}  // namespace kyt_sdk_impl
