// Safe mode (include/kyt_sdk/safe_mode.h), for the other ways into the library.
#pragma once

#include <cstdint>

#include "include/kyt_sdk/safe_mode.h"

namespace kyt_sdk_impl {

// How does the player of this session stand? The answer goes to on_safemode_update_.
struct KYT_SDK_PACKED SafemodeUpdateRequest {
  KytSdkAccount account;
  char client_ip[64];
  uint32_t session_len;  // at most 1024
  uint8_t session[1024];
  uint8_t reserved[1024];
};
static_assert(sizeof(SafemodeUpdateRequest) == 2216);

// 0, kInvalidCall without the first callback, or kCallFailed. Each call replaces the callbacks.
int32_t yuf_sdk_safemode_init_new(const SafemodeInitData* callbacks);

// The member of the table.
int32_t yuf_sdk_get_verify_url(const YufSdkVerifyUrlRequest* request);

// 0, kInvalidCall or kPluginRefused.
int32_t yuf_sdk_server_get_safe_mode_update_info_v1(const SafemodeUpdateRequest* request);

}  // namespace kyt_sdk_impl
