// User profiles: the game fetches what the backend thinks of a player, and has it weighed when
// that player's next text is judged.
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
// Each request that is taken gets one callback: with the profile, or after 300 ms of silence with
//
//   {"err_code":408,"err_msg":"req timeout","account":"ann"}
//
// A release drops those that still wait.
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
  uint32_t data_len;  // a profile: at most 256 bytes, maybe no NUL. A time-out counts its NUL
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
  // 0 when the request is on its way, 1 for too much callback data. 3 when the library doesn't run
  // or too many requests wait: no callback comes. 3 also when it was taken but could not be sent:
  // the callback then gets the time-out.
  int32_t (*get_user_profile)(const UidcGetUserProfileReq* request);

  // The last word on a text, at once, from its verdict (the first three arguments) and its writer's
  // profile. The provider's processing module decides; without one, without a profile, and
  // whenever something fails, the category is `check_ret`.
  KytSdkUidcCategoryResult (*check_category)(uint32_t check_ret, uint32_t evil_type,
                                             const char* evil_desc, uint32_t scene_id,
                                             uint32_t profile_len, const char* profile,
                                             uint64_t for_module);
} KytSdkUidcInterf;

// Null without a callback, or before the library was started. The first callback that a game
// gives is in force until the process ends.
const KytSdkUidcInterf* kyt_sdk_get_uidc_interf(const KytSdkUidcInitInfo* callbacks);

KYT_SDK_END_DECLARATIONS

#endif
