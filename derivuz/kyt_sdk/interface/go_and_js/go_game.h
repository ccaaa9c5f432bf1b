// What the functions for Go have in common. They take a player as eight arguments, and no callback.
// So the library's own callbacks for Go drop what they get.
//
//   int32_t go_kytsdk_anti_del_user(KYT_SDK_GO_PLAYER, ...) {
//     const KytSdkDelUserInfo player = {GO_PLAYER_ACCOUNT};
#pragma once

#include <cstdint>
#include <cstring>

#include "derivuz/kyt_sdk/base/account/account_adapter.h"
#include "derivuz/kyt_sdk/base/statistics/reporter.h"
#include "derivuz/kyt_sdk/interface/at_edge.h"
#include "derivuz/kyt_sdk/interface/other_languages.h"
#include "include/kyt_sdk/host_languages.h"

// Makes a KytSdkAccount of the arguments that KYT_SDK_GO_PLAYER declares.
#define GO_PLAYER_ACCOUNT                                                                       \
  kyt_sdk_impl::set_account_info(account, account_type, plat_id, game_id, world_id, channel_id, \
                                 role_id, reserved)

namespace kyt_sdk_impl {

inline KytSdkAccount set_account_info(KYT_SDK_GO_PLAYER) {
  KytSdkAccount player =
      KytSdkAccountAdapter::to_public(KytSdkAccountAdapter::set_account_from_buffer(
          account, account ? strlen(account) : 0, account_type, game_id, plat_id, world_id,
          channel_id, role_id));
  if (reserved)
    memcpy(player.reserve_buf_, reserved, strnlen(reserved, sizeof(player.reserve_buf_)));
  return player;
}

// Every callback ends with this function. It counts what is dropped, and returns the result.
inline int32_t drop_for_go() {
  count(KytSdkStatId::kAnswersDroppedForGo);
  return kNoGameFunction;
}

}  // namespace kyt_sdk_impl
