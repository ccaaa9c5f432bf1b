// User profiles: the game fetches what the backend thinks of a player. When a text of that player
// has been judged, the game can pass the verdict and the profile to check_category().
//
//   static int32_t on_profile(const UidcUserProfileResult* profile) {
//     return my_keep(profile->account.account_, profile->data, profile->data_len);
//   }
//   ...
//   const KytSdkUidcInitInfo callbacks = {on_profile};
//   const KytSdkUidcInterf* profiles = kyt_sdk_get_uidc_interf(&callbacks);
//   const UidcGetUserProfileReq request = {ann};
//   profiles->get_user_profile(&request);
//
// The callback comes once for each request that was taken: with the profile, or, if the backend
// stays silent for 300 ms or the time that the operator has set, with this text:
//
//   {"err_code":408,"err_msg":"req timeout","account":"ann"}
//
// After a release, no more callbacks come.
#ifndef KYT_SDK_USER_PROFILE_H
#define KYT_SDK_USER_PROFILE_H

#include "player.h"

KYT_SDK_BEGIN_DECLARATIONS

typedef struct KYT_SDK_PACKED UidcGetUserProfileReq {
  KytSdkAccount account;
  uint16_t callback_data_len;  // at most 1024
  const void* callback_data;   // the game's own: a copy comes back with the profile
  uint64_t reserved1;
  uint16_t reserved2;
} UidcGetUserProfileReq;

typedef struct KYT_SDK_PACKED UidcUserProfileResult {
  KytSdkAccount account;
  // A profile has at most 256 bytes, and perhaps no NUL. The text after a silence has a NUL, which
  // the length counts.
  uint32_t data_len;
  const char* data;
  uint16_t callback_data_len;
  const void* callback_data;
} UidcUserProfileResult;

typedef struct KYT_SDK_PACKED KytSdkUidcCategoryResult {
  uint32_t code;  // always 0
  uint8_t category;
} KytSdkUidcCategoryResult;

typedef struct KytSdkUidcInitInfo {
  int32_t (*on_user_profile)(const UidcUserProfileResult* profile);
} KytSdkUidcInitInfo;

typedef struct KytSdkUidcInterf {
  // Returns 0 when the request is on its way, 1 if there is too much callback data, and 3 when the
  // request can't be sent. After a 3, the callback may still come with the text above, or not at
  // all: don't wait for it.
  int32_t (*get_user_profile)(const UidcGetUserProfileReq* request);

  // Weighs the verdict on a text with the profile of the player who wrote it, and returns at once.
  // The first three arguments are members of that verdict (text_check.h): the result of the check,
  // the label, and its description. The answer's category takes the place of that result.
  //
  // A processing module of the provider decides, and the provider says which categories it has, and
  // what `for_module` has to be: only the module reads that number.
  // Without a module, without a profile, when the operator has switched this off, and whenever
  // something fails, the category is `check_ret`, of which only the lowest 8 bits count.
  KytSdkUidcCategoryResult (*check_category)(uint32_t check_ret, uint32_t evil_type,
                                             const char* evil_desc, uint32_t scene_id,
                                             uint32_t profile_len, const char* profile,
                                             uint64_t for_module);
} KytSdkUidcInterf;

// Returns null without a callback, before the library was started, or when the processing module
// refuses to serve. If the module refuses, call the getter again later. The first callback stays:
// see kyt_sdk.h.
const KytSdkUidcInterf* kyt_sdk_get_uidc_interf(const KytSdkUidcInitInfo* callbacks);

KYT_SDK_END_DECLARATIONS

#endif
