// Light features (include/kyt_sdk/light_feature.h). The server API and games in other languages
// also use these two functions. Neither throws.
#pragma once

#include <cstdint>

#include "include/kyt_sdk/light_feature.h"

namespace kyt_sdk_impl {

// Returns 0 or kCallFailed.
int32_t kyt_sdk_light_feature_init();

// The table's get_user_light_feature. It also returns 2 before the function above has succeeded.
//
// The module writes both lengths in `feature`, and may get them wrong. So before you copy the name
// or the data out of the buffers, make sure that the length isn't greater than the buffer.
int32_t kyt_sdk_get_user_light_feature(const KytSdkLightFeatureUserInfo* user,
                                       LightFeatureBuf* feature);

}  // namespace kyt_sdk_impl
