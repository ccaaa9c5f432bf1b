// Sensitive operations: before a player gives away something of worth, the game asks whether the
// player has to be verified first.
//
//   the backend           the game
//                      ◀─ query_limit, before the operation
//   set_limit_info_    ─▶ shows the page on which the player is verified, if there is one
//   set_verify_result_ ─▶ lets the player go on, or doesn't
//
//                      ◀─ get_manage_url
//   set_manage_url_    ─▶ shows the page on which players choose how they are verified
//
//   const YufSdkSensitiveInitInfo callbacks = {on_limit, on_result, on_page};
//   const YufSdkSensitiveInterf* sensitive = yuf_sdk_get_sensitive_interf(&callbacks);
//
// `seq` is the game's own number, and comes back in the answers. The provider says what all other
// numbers mean. If the backend stays silent, no callback comes: let the player try again.
#ifndef KYT_SDK_SENSITIVE_OPERATIONS_H
#define KYT_SDK_SENSITIVE_OPERATIONS_H

#include "player.h"

KYT_SDK_BEGIN_DECLARATIONS

// A text that fills its array loses its last byte.
typedef struct KYT_SDK_PACKED YufSdkLimitQuery {
  KytSdkAccount account;
  uint32_t seq;
  uint32_t op_id;  // what the player wants to do
  char verify_title[65];
  char action_scene[256];
  uint32_t action_type;
} YufSdkLimitQuery;

// How the player can be verified. If the backend offers no way, `result` is 0 and `url` is empty.
// The provider says whether the player may then go on. Until you know, refuse the operation.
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

// The game has to give all three.
typedef struct YufSdkSensitiveInitInfo {
  int32_t (*set_limit_info_)(const YufSdkLimitInfo* limit);
  int32_t (*set_verify_result_)(const YufSdkSensitiveVerifyResult* result);
  int32_t (*set_manage_url_)(const YufSdkManageUrl* page);
} YufSdkSensitiveInitInfo;

// Both return 0 when the request is on its way, and 2 when it can't be sent.
typedef struct YufSdkSensitiveInterf {
  int32_t (*query_limit)(const YufSdkLimitQuery* query);
  int32_t (*get_manage_url)(const YufSdkManageUrlRequest* request);
} YufSdkSensitiveInterf;

// Two names for one function. It returns null without all three callbacks, or before the library
// was started. It succeeds only once in a process, and returns null from then on: keep the table.
const YufSdkSensitiveInterf* yuf_sdk_get_sensitive_interf(const YufSdkSensitiveInitInfo* callbacks);
const YufSdkSensitiveInterf* kyt_sdk_get_sensitive_interf(const YufSdkSensitiveInitInfo* callbacks);

// This table is there so that older games, whose players are numbers, still load. Its functions are
// not supported: they log that and return 0, send nothing, and no callback comes.
typedef struct KytSdkSensitiveInterf {
  int32_t (*get_limit_info)(const void* query);
  int32_t (*get_manage_url)(const void* request);
} KytSdkSensitiveInterf;

// Returns null for null.
const KytSdkSensitiveInterf* kyt_sdk_get_sensitive_interf_ex(const void* callbacks);

KYT_SDK_END_DECLARATIONS

#endif
