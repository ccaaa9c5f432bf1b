// The picture check: the backend looks at a picture that a player wants to show.
//
//   static int32_t on_verdict(const KytSdkPictureCheckResult* verdict) {
//     return my_publish(verdict->callback_data, verdict->error_code, verdict->label);
//   }
//   ...
//   const KytSdkPictureCheckInitInfo callbacks = {on_verdict};
//   const KytSdkPictureCheckInterf* pictures = kyt_sdk_get_picture_check_interf(&callbacks);
//   const KytSdkPictureCheckInfo picture = {.account = ann, .pic_url = "https://..."};
//   pictures->check_picture(&picture);
//
// There is one verdict on each picture that was taken. If the backend gives none within six
// seconds, or the time that the operator has set, the library's verdict says so. After a release,
// no more verdicts come.
#ifndef KYT_SDK_PICTURE_CHECK_H
#define KYT_SDK_PICTURE_CHECK_H

#include "player.h"

KYT_SDK_BEGIN_DECLARATIONS

// A member with a length needs no NUL. Each length is at most 1023.
typedef struct KYT_SDK_PACKED KytSdkPictureCheckInfo {
  KytSdkAccount account;
  uint32_t scene_id;  // where the picture appears: the provider has the numbers
  uint32_t role_level;
  uint16_t role_name_len;    // in bytes, or in 16-bit units of UTF-16
  const char* role_name;     // in the encoding of the texts in text_check.h
  const char* head_pic_url;  // for the log only
  const char* pic_url;       // not null; the backend gets its first 1023 bytes
  uint32_t pic_type;         // the provider has the numbers
  uint16_t extra_data_len;
  const char* extra_data;  // a text for the backend
  uint16_t callback_data_len;
  const void* callback_data;  // the game's own: a copy comes back with the verdict
} KytSdkPictureCheckInfo;

// If `error_code` isn't 0, don't show the picture, whatever its label is. The number is the
// backend's own, or 581 with the message "backend timeout" if the backend gave no verdict in time.
// If the operator has set if_open_pic_errcode_ to 0, `error_code` is 0 after such a time-out, and
// the label is 100: only the message tells that nobody has judged the picture.
typedef struct KYT_SDK_PACKED KytSdkPictureCheckResult {
  KytSdkAccount account;
  uint32_t error_code;
  const char* error_msg;
  uint32_t label;          // 100 if nothing is wrong with the picture; the provider has the others
  const char* check_desc;  // empty
  uint16_t callback_data_len;
  const void* callback_data;
} KytSdkPictureCheckResult;

typedef struct KytSdkPictureCheckInitInfo {
  int32_t (*on_picture_check_result)(const KytSdkPictureCheckResult* verdict);
} KytSdkPictureCheckInitInfo;

typedef struct KytSdkPictureCheckInterf {
  // Returns 0 when the picture is on its way, 1 if the record is wrong, and 3 when the picture
  // can't be sent. After a 3, the verdict of a silent backend may still come, or none: don't wait
  // for it.
  int32_t (*check_picture)(const KytSdkPictureCheckInfo* picture);
} KytSdkPictureCheckInterf;

// Returns null without a callback, or before the library was started. The first callback stays:
// see kyt_sdk.h.
const KytSdkPictureCheckInterf* kyt_sdk_get_picture_check_interf(
    const KytSdkPictureCheckInitInfo* callbacks);

KYT_SDK_END_DECLARATIONS

#endif
