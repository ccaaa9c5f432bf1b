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
// Each picture that is taken gets one verdict: the backend's, or after six seconds of silence one
// that says so. A release drops those that still wait.
#ifndef KYT_SDK_PICTURE_CHECK_H
#define KYT_SDK_PICTURE_CHECK_H

#include "player.h"

KYT_SDK_BEGIN_DECLARATIONS

// What has a length is read by it and needs no NUL; each length is at most 1023.
typedef struct KYT_SDK_PACKED KytSdkPictureCheckInfo {
  KytSdkAccount account;
  uint32_t scene_id;  // where the picture appears: game and provider agree on the numbers
  uint32_t role_level;
  uint16_t role_name_len;    // in bytes, or in units of UTF-16
  const char* role_name;     // in the encoding of the text check
  const char* head_pic_url;  // for the log only
  const char* pic_url;       // not null; its first 1023 bytes travel
  uint32_t pic_type;
  uint16_t extra_data_len;
  const char* extra_data;  // a text for the backend
  uint16_t callback_data_len;
  const void* callback_data;  // the game's own: a copy comes back with the verdict
} KytSdkPictureCheckInfo;

// When the backend stayed silent, the error is 581 (or 0, if the configuration says so) with the
// message "backend timeout", and the label is 100: nobody has looked at that picture.
typedef struct KYT_SDK_PACKED KytSdkPictureCheckResult {
  KytSdkAccount account;
  uint32_t error_code;
  const char* error_msg;
  uint32_t label;          // what the picture shows; 100 is nothing wrong
  const char* check_desc;  // empty
  uint16_t callback_data_len;
  const void* callback_data;
} KytSdkPictureCheckResult;

typedef struct KytSdkPictureCheckInitInfo {
  int32_t (*on_picture_check_result)(const KytSdkPictureCheckResult* verdict);
} KytSdkPictureCheckInitInfo;

typedef struct KytSdkPictureCheckInterf {
  // 0 when the picture is on its way, 1 for a record that is wrong. 3 when the library doesn't run
  // or too many pictures wait: no verdict comes. 3 also when it was taken but could not be sent:
  // its verdict is then the time-out.
  int32_t (*check_picture)(const KytSdkPictureCheckInfo* picture);
} KytSdkPictureCheckInterf;

// Null without a callback, or before the library was started. The first callback that a game
// gives is in force until the process ends.
const KytSdkPictureCheckInterf* kyt_sdk_get_picture_check_interf(
    const KytSdkPictureCheckInitInfo* callbacks);

KYT_SDK_END_DECLARATIONS

#endif
