// KytSdkUserControlPlugin tells the backend which players are online, and the game what the
// backend does to them.
//
//   UserControlMsg message = {.msg_id = UserControlMsg::kAddUser, .account = account,
//                             .role_name = "Ann"};
//   KytSdkUserControlPlugin::instance().on_client_msg(&message);
//
// The plugin's callback() gets a PunishNotice, and the backend is told what the callback has
// returned. The plugin would also hand over data for the game, in a DataNotice. But games have no
// function for such data, so get_plugin_id() drops their command, kDataForGame.
#pragma once

#include <cstdint>

#include "derivuz/kyt_sdk/framework/plugin/feature_plugin.h"

namespace kyt_sdk_impl {

struct UserControlMsg {
  enum Id : uint32_t {
    kAddUser = 1,
    kDeleteUser = 2,  // uses only the account
    kTickUser = 5,    // uses the account, both addresses and the name
    kAddUserV1 = 6,   // also tells the backend how the player came to this server: change_svr
  };

  uint32_t msg_id;
  AccountRecord account;
  uint32_t client_version = 0;
  uint32_t server_ip = 0;
  uint64_t client_ip = 0;  // only the low 32 bits are sent, an IPv4 address
  uint32_t game_id = 0;
  uint32_t world_id = 0;
  const char* role_name = nullptr;
  uint32_t change_svr = 0;
};

// The callback gets one of the two records below, and `type` says which. The record and the bytes
// that it points to are valid until the callback returns.
struct UserNotice {
  enum Type : uint32_t { kPunish = 3, kData = 4 };

  uint32_t type;
  AccountRecord account;
};

struct PunishNotice : UserNotice {
  uint16_t game_id;
  uint16_t room_id;
  uint32_t punish_mode;
  uint32_t punish_time;
  uint32_t punish_info_len;
  const uint8_t* punish_info;
  uint32_t punish_reason_len;
  const uint8_t* punish_reason;
};

struct DataNotice : UserNotice {
  uint32_t data_len;
  const uint8_t* data;
};

class KytSdkUserControlPlugin final
    : public FeaturePlugin<KytSdkUserControlPlugin, KytSdkPluginId::kUserControl,
                           const UserControlMsg> {
  friend FeaturePlugin;
  KytSdkUserControlPlugin();

  int32_t from_game(const UserControlMsg& user) override;
  int32_t from_backend(const Comm_App_Frame& frame, const AccountRecord& account) override;

  int32_t notify_game(const Comm_App_Frame& frame, const AccountRecord& account);
};

}  // namespace kyt_sdk_impl
