// KytSdkDirectTransPlugin sends data of the game to the backend, in the form in which a client's
// packages come through the game's channel. The backend doesn't answer.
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
