#include "derivuz/kyt_sdk/interface/anti_cheat/players.h"

#include <cinttypes>
#include <type_traits>
#include <utility>

#include "derivuz/kyt_sdk/base/account/account_adapter.h"
#include "derivuz/kyt_sdk/base/bounded_text.h"
#include "derivuz/kyt_sdk/base/log/log.h"
#include "derivuz/kyt_sdk/base/own_service.h"
#include "derivuz/kyt_sdk/base/settings/closed_interface.h"
#include "derivuz/kyt_sdk/framework/plugin/plugin_calls.h"
#include "derivuz/kyt_sdk/interface/at_edge.h"
#include "derivuz/kyt_sdk/interface/feature_activation.h"
#include "derivuz/kyt_sdk/plugins/anti_cheat/proto_proc_plugin.h"
#include "derivuz/kyt_sdk/plugins/anti_cheat/user_control_plugin.h"

namespace kyt_sdk_impl {
namespace {

using KytSdkAccountAdapter::repaired;
using KytSdkFramework::tell;

// `Player` is a KytSdkAddUserExInfo, or a KytSdkAddUserV1Info, which also has `change_svr_`.
template <class Player>
int32_t add_user(Player* player) {
  if (!player) {
    SDK_LOG_LIMITED(kLogError, "invalid param");
    return kInvalidCall;
  }
  if (KytSdkFramework::if_the_interface_closed(kInterfaceAddUser)) return 0;
  UserControlMsg message = {
      .msg_id = UserControlMsg::kAddUser,
      .account = repaired(player->account_),
      .server_ip = KytSdkSelfSvcInfo::instance().local_ip(),
      .client_ip = player->client_ip_,
      .role_name = player->role_name_,
  };
  if constexpr (std::is_same_v<Player, KytSdkAddUserV1Info>) {
    message.msg_id = UserControlMsg::kAddUserV1;
    message.change_svr = player->change_svr_;
  }
  const AccountRecord& account = message.account;
  message.game_id = account.game_id_;
  message.world_id = account.world_id_;
  player->account_ = KytSdkAccountAdapter::to_public(account);

  const char* const role_name = or_empty(message.role_name);
  SDK_LOG_PLAYER(kLogDebug, account, "client_ip=%" PRIu64 ", role_name=%s, user_ext_data_=%p",
                 message.client_ip, role_name, static_cast<const void*>(player->user_ext_data_));
  const int32_t result = tell<KytSdkUserControlPlugin>(message);
  if (result != 0) {
    SDK_LOG_PLAYER_LIMITED(kLogError, account, "add user fail, ret=%d", result);
    return kCallFailed;
  }
  SDK_LOG_PLAYER(kLogInfo, account,
                 " [CheckPoint], anti add_user successful, client_ip_=%" PRIu64
                 ", server_ip=%u, role_name_=%s",
                 message.client_ip, message.server_ip, role_name);
  return 0;
}

}  // namespace

int32_t kyt_sdk_osa_init() {
  static FeatureActivation activation;
  const int32_t result = activation.activate({{KytSdkPluginId::kUserControl}});
  if (result == 0) SDK_LOG(kLogInfo, "init successful");
  return result;
}

int32_t kyt_sdk_add_user_ex(KytSdkAddUserExInfo* player) {
  return at_edge([&] { return add_user(player); });
}

int32_t kyt_sdk_add_user_v1(KytSdkAddUserV1Info* player) {
  return at_edge([&] { return add_user(player); });
}

int32_t kyt_sdk_del_user(const KytSdkDelUserInfo* player) {
  return at_edge([&]() -> int32_t {
    if (!player) {
      SDK_LOG_LIMITED(kLogError, "invalid param, del_user_info is NULL");
      return kInvalidCall;
    }
    if (KytSdkFramework::if_the_interface_closed(kInterfaceDelUser)) return 0;
    UserControlMsg message = {.msg_id = UserControlMsg::kDeleteUser,
                              .account = repaired(player->account_)};
    const int32_t result = tell<KytSdkUserControlPlugin>(message);
    if (result != 0) {
      SDK_LOG_PLAYER_LIMITED(kLogError, message.account, "delete user fail, ret=%d", result);
      return kCallFailed;
    }
    SDK_LOG_PLAYER(kLogInfo, message.account, " [CheckPoint] del_user successful");
    return 0;
  });
}

int32_t kyt_sdk_tick_user(const KytSdkAddUserExInfo* player) {
  return at_edge([&]() -> int32_t {
    if (!player) {
      SDK_LOG_LIMITED(kLogError, "invalid param, tick_user_info is NULL");
      return kInvalidCall;
    }
    if (KytSdkFramework::if_the_interface_closed(kInterfaceTickUser)) return 0;
    UserControlMsg message = {
        .msg_id = UserControlMsg::kTickUser,
        .account = repaired(player->account_),
        .server_ip = KytSdkSelfSvcInfo::instance().local_ip(),
        .client_ip = player->client_ip_,
        .role_name = player->role_name_,
    };
    const int32_t result = tell<KytSdkUserControlPlugin>(message);
    if (result != 0) {
      SDK_LOG_PLAYER_LIMITED(kLogError, message.account, "tick_user fail, ret=%d.", result);
      return kCallFailed;
    }
    SDK_LOG_PLAYER(kLogInfo, message.account, " [CheckPoint] tick_user successful, server_ip=%u",
                   message.server_ip);
    return 0;
  });
}

int32_t kyt_sdk_recv_data_from_client(KytSdkRecvDataInfo* packet) {
  return at_edge([&]() -> int32_t {
    if (!packet) {
      SDK_LOG_LIMITED(kLogError, "recv data is NULL");
      return kInvalidCall;
    }
    const uint8_t* const data = packet->anti_data_;
    const uint32_t length = packet->anti_data_len_;
    if (!data || length == 0) {
      SDK_LOG_PLAYER_LIMITED(kLogError, KytSdkAccountAdapter::from_public(packet->account_),
                             "anti_data_=%p, data_len=%u", static_cast<const void*>(data), length);
      return kInvalidCall;
    }
    auto settings = config();  // taken once, so that a reload changes nothing for this packet
    if (KytSdkFramework::if_the_interface_closed(kInterfaceAntiData, *settings)) return 0;
    const AccountRecord account = repaired(packet->account_, *settings);
    packet->account_ = KytSdkAccountAdapter::to_public(account);
    SDK_LOG_PLAYER(kLogInfo, account,
                   "[CheckPoint], recv_pkg_info: anti_data_=%p, anti_data_len_=%u",
                   static_cast<const void*>(data), length);
    AntiDataMsg message = {
        .account = &account, .data = data, .data_len = length, .settings = std::move(settings)};
    const int32_t result = tell<KytSdkProtoProcPlugin>(message);
    if (result == 0) return 0;
    SDK_LOG_PLAYER_LIMITED(kLogError, account, "recv_anti_data fail, ret: %d", result);
    return kCallFailed;
  });
}

}  // namespace kyt_sdk_impl
