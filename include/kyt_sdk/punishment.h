// Punishments: what the backend has the game do to a player.
//
//   static int32_t punish(const KytSdkPunishInfo* order) {
//     return my_kick(order->account.account_, order->punish_time);
//   }
//   ...
//   const KytSdkPunishInitInfo callbacks = {punish};
//   kyt_sdk_init_punish_inf(&callbacks);
#ifndef KYT_SDK_PUNISHMENT_H
#define KYT_SDK_PUNISHMENT_H

#include "player.h"

KYT_SDK_BEGIN_DECLARATIONS

// Read reason and info by their lengths: they may lack a NUL.
typedef struct KYT_SDK_PACKED KytSdkPunishInfo {
  KytSdkAccount account;
  uint32_t punish_mode;  // what to do: game and provider agree on the numbers
  uint32_t punish_time;  // and for how long
  uint16_t punish_reason_len;
  const char* punish_reason;
  uint16_t punish_info_len;
  const uint8_t* punish_info;  // for mode 21: a number of 4 bytes, the level of 0 to 100
} KytSdkPunishInfo;

typedef struct KytSdkPunishInitInfo {
  // Returns 0 when the player was punished. The backend hears whether that is so.
  int32_t (*punish_user_)(const KytSdkPunishInfo* order);
} KytSdkPunishInitInfo;

// Returns 0, 1 without a callback, or 3 before the library was started. The first callback that
// a game gives is in force until the process ends.
int32_t kyt_sdk_init_punish_inf(const KytSdkPunishInitInfo* callbacks);

KYT_SDK_END_DECLARATIONS

#endif
