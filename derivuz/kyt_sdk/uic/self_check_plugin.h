// KytSdkSCPlugin answers one question of the game: can the library check texts by itself, without
// the backend? The message is the record that takes the answer.
#pragma once

#include <cstdint>

#include "derivuz/kyt_sdk/framework/plugin/feature_plugin.h"
#include "include/kyt_sdk/self_check.h"

namespace kyt_sdk_impl {

class KytSdkSCPlugin final
    : public FeaturePlugin<KytSdkSCPlugin, KytSdkPluginId::kSelfCheck, KytSdkSelfCheckResult> {
 public:
  int32_t init(void* argument) override;

 private:
  friend FeaturePlugin;
  KytSdkSCPlugin();

  int32_t from_game(KytSdkSelfCheckResult& answer) override;
};

}  // namespace kyt_sdk_impl
