// The light feature, for all ways into the library. Neither function throws.
#pragma once

#include <cstdint>

#include "include/kyt_sdk/light_feature.h"

namespace kyt_sdk_impl {

// 0 or kCallFailed.
int32_t kyt_sdk_light_feature_init();

// Answers as the table's get_user_light_feature does; 2 also before the init. The lengths are as
// the module left them: who copies by them compares them with its buffers first.
int32_t kyt_sdk_get_user_light_feature(const KytSdkLightFeatureUserInfo* user,
                                       LightFeatureBuf* feature);

}  // namespace kyt_sdk_impl
