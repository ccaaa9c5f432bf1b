// KytSdkGameSessionPlugin reports the session of a player's client to the backend, which doesn't
// answer.
#pragma once

#include <cstdint>

#include "derivuz/kyt_sdk/framework/plugin/feature_plugin.h"
#include "include/kyt_sdk/game_session.h"

namespace kyt_sdk_impl {

class KytSdkGameSessionPlugin final
    : public FeaturePlugin<KytSdkGameSessionPlugin, KytSdkPluginId::kGameSession,
                           const GameSessionInfo> {
  friend FeaturePlugin;
  KytSdkGameSessionPlugin();

  int32_t from_game(const GameSessionInfo& report) override;
};

}  // namespace kyt_sdk_impl
