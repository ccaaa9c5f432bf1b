// The picture check (include/kyt_sdk/picture_check.h), for the other ways into the library.
#pragma once

#include <cstdint>

#include "include/kyt_sdk/picture_check.h"

namespace kyt_sdk_impl {

// Activates the check for the server API: the getter then keeps no callback. 0 or kCallFailed.
int32_t yuf_sdk_picture_check_init();

// Where the verdicts go while the getter has kept no callback.
void set_server_picture_callback(int32_t (*callback)(const KytSdkPictureCheckResult* verdict));

// The member of the table.
int32_t kyt_sdk_check_picture(const KytSdkPictureCheckInfo* picture);

}  // namespace kyt_sdk_impl
