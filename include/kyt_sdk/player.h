// How a game names its players.
#ifndef KYT_SDK_PLAYER_H
#define KYT_SDK_PLAYER_H

#include "declarations.h"

// What the text of an account is. An openid is any text that isn't a number, such as the name with
// which a player logs in.
enum KytSdkAccountType {
  KYT_SDK_ACCOUNT_NUMBER = 1,     // a number, in decimal
  KYT_SDK_ACCOUNT_OPENID_32 = 2,  // an openid of 32 characters,
  KYT_SDK_ACCOUNT_OPENID_28 = 4,  // of 28,
  KYT_SDK_ACCOUNT_OPENID = 6      // or of any other length
};

// What the player plays on. The platform 3 is a PC too, and all other numbers are mobile platforms.
enum KytSdkPlatform { KYT_SDK_PLATFORM_MOBILE = 1, KYT_SDK_PLATFORM_PC = 2 };

// A player. Fill in the same values for the same player in every call. The ids of world, channel
// and role are the game's own, or 0 if it has none.
//
// Refuse accounts that hold a NUL, or are longer than 64 bytes. They would be cut, and name another
// player: a packet from "Ann\0 the cheater" brings a punishment for Ann.
typedef struct KYT_SDK_PACKED KytSdkAccount {
  char account_[65];  // up to 64 characters and a NUL
  uint16_t account_type_;
  uint16_t plat_id_;
  uint32_t game_id_;  // set it: only anti-cheat, pbc and the text check fill it in themselves
  uint32_t world_id_;
  uint32_t channel_id_;
  uint64_t role_id_;
  uint8_t reserve_buf_[11];  // all 0
} KytSdkAccount;

// An account's text alone, as older functions take it: at most 64 bytes, with or without a NUL
// behind them.
typedef struct KytSdkOpenid {
  const char* openid;
  uint8_t openid_len;
} KytSdkOpenid;

#endif
