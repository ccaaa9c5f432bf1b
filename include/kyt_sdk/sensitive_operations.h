// Sensitive operations: before a player gives away something of worth, the game asks whether the
// player has to be verified first.
//
//   the backend           the game
//                      ◀─ query_limit
//   set_limit_info_    ─▶ shows the page, if there is one
//   set_verify_result_ ─▶ lets the player go on, or doesn't
//
//                      ◀─ get_manage_url
//   set_manage_url_    ─▶ shows the page on which players choose how they are verified
//
//   const YufSdkSensitiveInitInfo callbacks = {on_limit, on_result, on_page};
//   const YufSdkSensitiveInterf* sensitive = yuf_sdk_get_sensitive_interf(&callbacks);
//
// `seq` is the game's own, and comes back in the answers. Game and provider agree on all other
// numbers. There is no time-out: while the backend is silent, no callback comes.
#ifndef KYT_SDK_SENSITIVE_OPERATIONS_H
#define KYT_SDK_SENSITIVE_OPERATIONS_H

#include "player.h"

KYT_SDK_BEGIN_DECLARATIONS

// A text that fills its array travels without its last byte.
typedef struct KYT_SDK_PACKED YufSdkLimitQuery {
  KytSdkAccount account;
  uint32_t seq;
  uint32_t op_id;  // what the player wants to do
  char verify_title[65];
  char action_scene[256];
  uint32_t action_type;
} YufSdkLimitQuery;

// The first way to be verified that the backend offers. Without any, the result is 0 and the
// address empty.
typedef struct KYT_SDK_PACKED YufSdkLimitInfo {
  KytSdkAccount account;
  uint32_t seq;
  int32_t result;
  char url[2048];
  uint32_t title_len;
  char title[1024];
  uint32_t tip_len;
  char tip[1024];
  uint8_t reserved[8];
} YufSdkLimitInfo;

typedef struct KYT_SDK_PACKED YufSdkSensitiveVerifyResult {
  KytSdkAccount account;
  uint32_t seq;
  uint32_t result;
  uint32_t title_len;
  char title[1024];
  uint32_t tip_len;
  char tip[1024];
  uint8_t reserved[8];
} YufSdkSensitiveVerifyResult;

typedef struct KYT_SDK_PACKED YufSdkManageUrlRequest {
  KytSdkAccount account;
  uint32_t seq;
  uint32_t type;
} YufSdkManageUrlRequest;

typedef struct KYT_SDK_PACKED YufSdkManageUrl {
  KytSdkAccount account;
  uint32_t seq;
  int32_t result;
  char url[2048];
  uint8_t reserved[8];
} YufSdkManageUrl;

// Each returns 0 when all went well.
typedef struct YufSdkSensitiveInitInfo {
  int32_t (*set_limit_info_)(const YufSdkLimitInfo* limit);
  int32_t (*set_verify_result_)(const YufSdkSensitiveVerifyResult* result);
  int32_t (*set_manage_url_)(const YufSdkManageUrl* page);
} YufSdkSensitiveInitInfo;

// 0 when the request is on its way, 2 when it can't be sent.
typedef struct YufSdkSensitiveInterf {
  int32_t (*query_limit)(const YufSdkLimitQuery* query);
  int32_t (*get_manage_url)(const YufSdkManageUrlRequest* request);
} YufSdkSensitiveInterf;

// Two names for one function. Null unless all three callbacks are given and the library was
// started. It succeeds once in a process and gives null from then on: keep the table.
const YufSdkSensitiveInterf* yuf_sdk_get_sensitive_interf(const YufSdkSensitiveInitInfo* callbacks);
const YufSdkSensitiveInterf* kyt_sdk_get_sensitive_interf(const YufSdkSensitiveInitInfo* callbacks);

// For older games, whose players are numbers, so that they still load. Both functions log that
// they are not supported and return 0: nothing is sent, and no callback comes.
typedef struct KytSdkSensitiveInterf {
  int32_t (*get_limit_info)(const void* query);
  int32_t (*get_manage_url)(const void* request);
} KytSdkSensitiveInterf;

// Null for null.
const KytSdkSensitiveInterf* kyt_sdk_get_sensitive_interf_ex(const void* callbacks);

KYT_SDK_END_DECLARATIONS

#endif
