// Safe mode: when the backend believes that somebody else plays on an account, the game holds
// back what could harm its owner, until the player has been verified on a web page.
//
//   the backend            the game
//   on_safemode_update_ ─▶ restricts the player
//                       ◀─ get_verify_url, when the player wants to be verified
//   set_verify_url_     ─▶ shows the page
//   set_verify_result_  ─▶ hears whether the player was verified
//
//   const SafemodeInitData callbacks = {on_update, on_page, on_result};
//   const YufSdkSafemodeInterf* safe_mode = yuf_sdk_get_safemode_interf(&callbacks);
//
// The provider says what the numbers of levels, events, scenes and results mean, and what the safe
// code is for. If the backend stays silent, no callback comes: let the player ask again.
#ifndef KYT_SDK_SAFE_MODE_H
#define KYT_SDK_SAFE_MODE_H

#include "player.h"

KYT_SDK_BEGIN_DECLARATIONS

typedef struct KYT_SDK_PACKED YufSdkSafemodeUpdate {
  KytSdkAccount account;
  uint32_t stat_level;  // how far the player is restricted
  uint32_t event_type;  // why
  char safe_code[32];   // at most 9 characters
} YufSdkSafemodeUpdate;

typedef struct KYT_SDK_PACKED YufSdkVerifyUrlRequest {
  KytSdkAccount account;
  const char* trace_id;  // the game's own, not null: the answers have its first 127 bytes
  uint32_t scene;        // 0 to 255
  uint8_t reserved[8];
} YufSdkVerifyUrlRequest;

typedef struct KYT_SDK_PACKED YufSdkVerifyUrl {
  KytSdkAccount account;
  const char* trace_id;
  uint32_t result;
  uint32_t scene;
  const char* url;
  uint8_t reserved[8];
} YufSdkVerifyUrl;

typedef struct KYT_SDK_PACKED YufSdkVerifyResult {
  KytSdkAccount account;
  const char* trace_id;
  uint32_t scene;
  uint32_t result;
  uint8_t reserved[8];
} YufSdkVerifyResult;

// The last two may be null.
typedef struct SafemodeInitData {
  int32_t (*on_safemode_update_)(const YufSdkSafemodeUpdate* update);
  int32_t (*set_verify_url_)(const YufSdkVerifyUrl* page);
  int32_t (*set_verify_result_)(const YufSdkVerifyResult* result);
} SafemodeInitData;

typedef struct YufSdkSafemodeInterf {
  // Returns 0 when the request is on its way, and 2 when it can't be sent.
  int32_t (*get_verify_url)(const YufSdkVerifyUrlRequest* request);
} YufSdkSafemodeInterf;

// Returns null without the first callback, or before the library was started. Each call replaces
// the callbacks.
const YufSdkSafemodeInterf* yuf_sdk_get_safemode_interf(const SafemodeInitData* callbacks);

// Older games, whose players are numbers
// --------------------------------------

// These records and functions mean the same as those above. To the backend, such a player has the
// platform 3, and the world that the operator names as "world_id" in C:\kytsdk_extra_info.txt, or
// 0.

typedef struct KYT_SDK_PACKED KytSdkSafemodeUpdate {
  uint32_t uin;
  uint32_t stat_level;
  uint32_t event_type;
  char safe_code[32];
} KytSdkSafemodeUpdate;

typedef struct KYT_SDK_PACKED KytSdkVerifyUrlRequest {
  uint32_t uin;
  const char* trace_id;
  uint32_t scene;
  uint8_t reserved[8];
} KytSdkVerifyUrlRequest;

typedef struct KYT_SDK_PACKED KytSdkVerifyUrl {
  uint32_t uin;
  const char* trace_id;
  uint32_t result;
  uint32_t scene;
  const char* url;
  uint8_t reserved[8];
} KytSdkVerifyUrl;

typedef struct KYT_SDK_PACKED KytSdkVerifyResult {
  uint32_t uin;
  const char* trace_id;
  uint32_t scene;
  uint32_t result;
  uint8_t reserved[8];
} KytSdkVerifyResult;

// If a callback is null, what comes for it is lost, and logged as an error.
typedef struct KytSdkSafemodeInitInfo {
  int32_t (*on_safemode_update_)(const KytSdkSafemodeUpdate* update);
  int32_t (*set_verify_url_)(const KytSdkVerifyUrl* page);
  int32_t (*set_verify_result_)(const KytSdkVerifyResult* result);
} KytSdkSafemodeInitInfo;

typedef struct KytSdkSafemodeInterf {
  int32_t (*get_verify_url)(const KytSdkVerifyUrlRequest* request);
} KytSdkSafemodeInterf;

// Use one of the two getters for safe mode: the one that is called last gets all callbacks. Returns
// null for null, or before the library was started.
const KytSdkSafemodeInterf* kyt_sdk_get_safemode_interf(const KytSdkSafemodeInitInfo* callbacks);

KYT_SDK_END_DECLARATIONS

#endif
