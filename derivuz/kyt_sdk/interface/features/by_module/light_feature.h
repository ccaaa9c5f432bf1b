// Light features (include/kyt_sdk/light_feature.h). The server API and games in other languages
// also use these functions. None of them throws.
#pragma once

#include <cstddef>
#include <cstdint>

#include "include/kyt_sdk/light_feature.h"

namespace kyt_sdk_impl {

// Returns 0 or kCallFailed.
int32_t kyt_sdk_light_feature_init();

// The table's get_user_light_feature. It also returns 2 before the function above has succeeded.
int32_t kyt_sdk_get_user_light_feature(const KytSdkLightFeatureUserInfo* user,
                                       LightFeatureBuf* feature);

// Does the same for a buffer that has room for more data than the module is told.
int32_t kyt_sdk_get_user_light_feature(const KytSdkLightFeatureUserInfo* user,
                                       LightFeatureBuf* feature, size_t data_room);

}  // namespace kyt_sdk_impl
