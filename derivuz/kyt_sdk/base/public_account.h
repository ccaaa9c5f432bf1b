// How games name their players. Compiled into game servers, so the layout never changes.
#pragma once

#include <cstdint>

// The bytes need no NUL behind them.
struct KytSdkOpenid {
  const char* openid;
  uint8_t openid_len;
};
static_assert(sizeof(KytSdkOpenid) == 16);

struct __attribute__((packed)) YufSdkAccount {
  char account[65];
  uint32_t account_type;
  uint32_t plat_id;
  uint32_t game_id;
  uint32_t world_id;
};
static_assert(sizeof(YufSdkAccount) == 81);
