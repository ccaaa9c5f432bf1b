// Safe mode (include/kyt_sdk/safe_mode.h), as the server API and older games use it.
#pragma once

#include <cstdint>

#include "include/kyt_sdk/safe_mode.h"

namespace kyt_sdk_impl {

// Asks how far the player of this session is restricted. The answer comes to on_safemode_update_.
struct KYT_SDK_PACKED SafemodeUpdateRequest {
  KytSdkAccount account;
  char client_ip[64];
  uint32_t session_len;  // at most 1024
  uint8_t session[1024];
  uint8_t reserved[1024];
};
static_assert(sizeof(SafemodeUpdateRequest) == 2216);

// Keeps the callbacks, which replace those of an earlier call, and activates the plugin. Returns 0,
// kInvalidCall if on_safemode_update_ is null, or kCallFailed.
int32_t yuf_sdk_safemode_init_new(const SafemodeInitData* callbacks);

// The table's get_verify_url.
int32_t yuf_sdk_get_verify_url(const YufSdkVerifyUrlRequest* request);

// Sends the request. Returns 0, kInvalidCall or kPluginRefused.
int32_t yuf_sdk_server_get_safe_mode_update_info_v1(const SafemodeUpdateRequest* request);

}  // namespace kyt_sdk_impl
