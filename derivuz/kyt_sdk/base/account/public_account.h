// How games name their players. Compiled into game servers, so the layout never changes.
#pragma once

#include <cstdint>

#include "include/kyt_sdk/player.h"

struct __attribute__((packed)) YufSdkAccount {
  char account[65];
  uint32_t account_type;
  uint32_t plat_id;
  uint32_t game_id;
  uint32_t world_id;
};
static_assert(sizeof(YufSdkAccount) == 81);
