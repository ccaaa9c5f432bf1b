// The picture check (include/kyt_sdk/picture_check.h), as the server API uses it.
#pragma once

#include <cstdint>

#include "include/kyt_sdk/picture_check.h"

namespace kyt_sdk_impl {

// Activates the check, and returns 0 or kCallFailed. If the getter of the table is called later,
// its callback is ignored.
int32_t yuf_sdk_picture_check_init();

// The callback gets the verdicts, unless the getter of the table was called first.
void set_server_picture_callback(int32_t (*callback)(const KytSdkPictureCheckResult* verdict));

// The table's check_picture.
int32_t kyt_sdk_check_picture(const KytSdkPictureCheckInfo* picture);

}  // namespace kyt_sdk_impl
