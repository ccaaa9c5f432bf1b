// Punishments: what the backend has the game do to a player.
//
//   static int32_t punish(const KytSdkPunishInfo* order) {
//     return my_kick(order->account.account_, order->punish_time);
//   }
//   ...
//   const KytSdkPunishInitInfo callbacks = {punish};
//   kyt_sdk_init_punish_inf(&callbacks);
//
// Set the callback right after the start: punishments that come before it are lost.
//
// The provider says what each mode orders, in which unit the time is, and what a time of 0 means.
// Until you know, end the player's session, but lock no account.
#ifndef KYT_SDK_PUNISHMENT_H
#define KYT_SDK_PUNISHMENT_H

#include "player.h"

KYT_SDK_BEGIN_DECLARATIONS

// The reason and the info may lack a NUL: read them by their lengths.
typedef struct KYT_SDK_PACKED KytSdkPunishInfo {
  KytSdkAccount account;
  uint32_t punish_mode;  // what to do
  uint32_t punish_time;  // for how long
  uint16_t punish_reason_len;
  const char* punish_reason;
  uint16_t punish_info_len;
  const uint8_t* punish_info;  // in mode 21, a uint32_t: the level of the punishment, 0 to 100
} KytSdkPunishInfo;

typedef struct KytSdkPunishInitInfo {
  // Return 0 when the order was carried out, and 1 when it wasn't: the backend hears which.
  int32_t (*punish_user_)(const KytSdkPunishInfo* order);
} KytSdkPunishInitInfo;

// Returns 0, or 1 without a callback, or 3 before the library was started. The first callback
// stays: see kyt_sdk.h.
int32_t kyt_sdk_init_punish_inf(const KytSdkPunishInitInfo* callbacks);

KYT_SDK_END_DECLARATIONS

#endif
