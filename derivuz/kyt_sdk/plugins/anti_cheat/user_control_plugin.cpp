/*
 * Carries the game's messages about its users to the data proxy, and the backend's commands to the
 * game's callback. On the way up, from_game() looks up the msg_id in kOperations, and the function
 * found there fills in a request and sends it. On the way down, from_backend() checks the command,
 * and notify_game() turns the body into one of two notices and reports the callback's result. Both
 * ways count what they handle and, separately, what failed, but they return before these counts if
 * the traffic is dropped or the interface is closed.
 */
#include "derivuz/kyt_sdk/plugins/anti_cheat/user_control_plugin.h"

#include "commlib/comm/frame/app_frame.h"
#include "commlib/qollib/os/time/clock.h"
#include "commlib/qollib/text/bounded_copy.h"
#include "derivuz/kyt_sdk/base/bounded_text.h"
#include "derivuz/kyt_sdk/base/log/log.h"
#include "derivuz/kyt_sdk/base/sdk_state.h"
#include "derivuz/kyt_sdk/base/settings/closed_interface.h"
#include "derivuz/kyt_sdk/base/statistics/reporter.h"
#include "derivuz/kyt_sdk/link/backend_sending.h"
#include "derivuz/kyt_sdk/plugins/plugin_result.h"
#include "derivuz/kyt_sdk/protocol/commands.h"
#include "derivuz/kyt_sdk/protocol/dp/punishment.ksb.h"
#include "derivuz/kyt_sdk/protocol/dp/user.ksb.h"

namespace kyt_sdk_impl {
namespace {

// Fills in what both versions of the request have in common, so Request needs all the fields named
// here. A caller adds the fields of its own version afterwards.
template <class Request>
Request make_add_request(const UserControlMsg& message) {
  Request request;
  request.construct();
  request.room_id_ = static_cast<uint16_t>(message.world_id);
  // In this request, the backend wants the game's id in place of the channel's.
  request.game_channel_id_ = static_cast<uint16_t>(message.game_id);
  request.time_stamp_ = static_cast<uint32_t>(QOL_OS::wall_seconds());
  request.client_version_ = message.client_version;
  request.client_ip_ = static_cast<uint32_t>(message.client_ip);
  request.server_ip_ = message.server_ip;
  QOL_LIB::bounded_strcpy(request.player_name_, or_empty(message.role_name));
  return request;
}

int32_t add_user(const UserControlMsg& message) {
  auto request = make_add_request<AddUserReq>(message);
  return KytSdkCommSvc::send_pkg_to_data_proxy(commands::kAddUser, &message.account, request);
}

// Differs from add_user() in the command and in is_change_svr_, which the older request isn't
// given.
int32_t add_user_v1(const UserControlMsg& message) {
  auto request = make_add_request<AddUserReqV1>(message);
  request.is_change_svr_ = static_cast<uint16_t>(message.change_svr);
  return KytSdkCommSvc::send_pkg_to_data_proxy(commands::kAddUserV1, &message.account, request);
}

int32_t delete_user(const UserControlMsg& message) {
  DelUserReq request;
  request.construct();
  // The room is taken from the account here, while make_add_request() takes it from the message.
  request.room_id_ = static_cast<uint16_t>(message.account.world_id_);
  request.time_stamp_ = static_cast<uint32_t>(QOL_OS::wall_seconds());
  return KytSdkCommSvc::send_pkg_to_data_proxy(commands::kDeleteUser, &message.account, request);
}

int32_t tick_user(const UserControlMsg& message) {
  TickUserReq request;
  request.construct();
  request.client_ip_ = static_cast<uint32_t>(message.client_ip);
  request.server_ip_ = message.server_ip;
  QOL_LIB::bounded_strcpy(request.player_name_, or_empty(message.role_name));
  return KytSdkCommSvc::send_pkg_to_data_proxy(commands::kTickUser, &message.account, request);
}

// Ties a msg_id to the function that builds and sends its request. A further kind of message needs
// such a function and a row in kOperations; the lookup, the logging and the counting then work for
// it unchanged.
struct UserOperation {
  uint32_t msg_id;
  const char* name;  // in log lines
  int32_t (*send)(const UserControlMsg& message);
};

constexpr UserOperation kOperations[] = {
    {UserControlMsg::kAddUser, "add user", add_user},
    {UserControlMsg::kDeleteUser, "delete user", delete_user},
    {UserControlMsg::kTickUser, "tick user", tick_user},
    {UserControlMsg::kAddUserV1, "add user", add_user_v1},
};

// Returns null for an id without a row. from_game() and tell_backend() both rely on that to
// recognize an unknown message.
const UserOperation* find_operation(uint32_t msg_id) {
  for (const UserOperation& operation : kOperations)
    if (operation.msg_id == msg_id) return &operation;
  return nullptr;
}

// The game gets one of two general codes on failure. What the sending itself returned is only
// logged.
int32_t tell_backend(const UserControlMsg& message, const UserOperation* operation) {
  if (!operation) {
    SDK_LOG(kLogError, "unknown msg_id: %d", message.msg_id);
    return kUserMessageUnknown;
  }
  const int32_t result = operation->send(message);
  if (result != 0) {
    SDK_LOG_PLAYER_LIMITED(kLogError, message.account, "fail to send %s pkg, ret: %d",
                           operation->name, result);
    return kUserMessageNotSent;
  }
  SDK_LOG_PLAYER(kLogDebug, message.account, "succ send %s pkg, name: %s, server ip: %u",
                 operation->name, or_empty(message.role_name), message.server_ip);
  return 0;
}

PunishNotice punish_notice(const Comm_App_Frame& frame, const AccountRecord& account,
                           const PunishClientReq& request) {
  PunishNotice notice;
  notice.type = UserNotice::kPunish;
  notice.account = account;
  // The backend puts the game's id into this field of the frame.
  notice.game_id = static_cast<uint16_t>(frame.process_handler_);
  notice.room_id = request.room_id_;
  notice.punish_mode = request.punish_type_;
  notice.punish_time = request.punish_duration_;
  notice.punish_info_len = request.punish_info_len_;
  notice.punish_info = request.punish_info_;
  notice.punish_reason_len = request.punish_reason_len_;
  notice.punish_reason = request.punish_reason_;
  SDK_LOG_PLAYER(kLogInfo, notice.account,
                 "game_id: %u, room_id: %u, punish_mode: %d, punish_time: %d, punish_info_len: %u, "
                 "punish_reason_len: %u",
                 notice.game_id, notice.room_id, notice.punish_mode, notice.punish_time,
                 notice.punish_info_len, notice.punish_reason_len);
  return notice;
}

// Data for the game come in the same request as a punishment, in the fields of the reason. The
// other fields aren't passed on.
DataNotice data_notice(const AccountRecord& account, const PunishClientReq& request) {
  DataNotice notice;
  notice.type = UserNotice::kData;
  notice.account = account;
  notice.data_len = request.punish_reason_len_;
  notice.data = request.punish_reason_;
  SDK_LOG_PLAYER(kLogDebug, notice.account, "data len: %u, msg_id: %d", notice.data_len,
                 notice.type);
  return notice;
}

}  // namespace

// The codes and the text for the base class. from_game() takes a reference, so a missing message
// has to be dealt with before it is called.
KytSdkUserControlPlugin::KytSdkUserControlPlugin()
    : FeaturePlugin({.not_inited = kPluginNotInited,
                     .no_message = kNoUserMessage,
                     .no_message_text = "notify_data is NULL"}) {}

int32_t KytSdkUserControlPlugin::from_game(const UserControlMsg& user) {
  const UserOperation* const operation = find_operation(user.msg_id);
  // The operation is tested first, so an unknown msg_id is reported as an error even for a player
  // whose messages are dropped.
  if (operation && KytSdkFramework::is_drop_mmog_data_from_hopvex(user.account.plat_id_)) {
    // Dropped messages have a count of their own and don't appear in kUserMessages, because the
    // method returns here.
    count(KytSdkStatId::kUserMessagesDropped, user.msg_id);
    SDK_LOG(kLogDebug, "drop_mmog_data_from_hopvex, game_id=%u, msg_id=%d",
            KytSdkFramework::get_game_id(), user.msg_id);
    return 0;
  }
  const int32_t result = tell_backend(user, operation);
  // Counts attempts, including unknown ids and messages that couldn't be sent. The latter two are
  // counted again as failures.
  count(KytSdkStatId::kUserMessages, user.msg_id);
  if (result != 0) count(KytSdkStatId::kUserMessagesFailed, user.msg_id);
  return result;
}

int32_t KytSdkUserControlPlugin::from_backend(const Comm_App_Frame& frame,
                                              const AccountRecord& account) {
  // With the interface closed, the frame isn't decoded, counted or answered, and the result is
  // still 0.
  if (KytSdkFramework::if_the_interface_closed(kInterfaceUserControl)) return 0;

  const uint32_t command = frame.frame_command_;
  // This value stays for a command that is neither of the two, so an unknown command is counted as
  // failed, too.
  int32_t result = kCommandUnknown;
  if (command == commands::kPunishClient || command == commands::kDataForGame) {
    result = notify_game(frame, account);
    if (result != 0) {
      SDK_LOG_PLAYER_LIMITED(
          kLogError, account, "%s failed, ret=%d",
          command == commands::kPunishClient ? "proc_punish_client" : "proc_forward_data_game",
          result);
    }
  } else {
    SDK_LOG_PLAYER_LIMITED(kLogError, account, "recv invalid cmd: %u", command);
  }
  count(KytSdkStatId::kUserCommands, command);
  if (result != 0) count(KytSdkStatId::kUserCommandsFailed, command);
  return result;
}

// Returns 0 only if the callback returned 0. If the body can't be decoded or there is no callback,
// it returns before response_punish_result(), so this method sends no punish result.
int32_t KytSdkUserControlPlugin::notify_game(const Comm_App_Frame& frame,
                                             const AccountRecord& account) {
  PunishClientReq request;
  int32_t result = frame.appdata_decode(request);
  if (result != 0) {
    SDK_LOG_PLAYER_LIMITED(kLogError, account, "unpack punish client pkg failed, ret: %d", result);
    return kBodyInvalid;
  }
  // Read once, so that the check and the call below use the same callback.
  const Callback notify = callback();
  if (!notify) {
    SDK_LOG_PLAYER_LIMITED(kLogError, account, "callback_proc_ is NULL");
    return kNoGameCallback;
  }
  const bool punishes = frame.frame_command_ == commands::kPunishClient;
  if (punishes) {
    // The notice is local to this block, so the pointer that the game gets is valid only during
    // the call. `request`, from which it was filled in, lives longer than the notice.
    PunishNotice notice = punish_notice(frame, account, request);
    result = notify(&notice);
  } else {
    DataNotice notice = data_notice(account, request);
    result = notify(&notice);
  }
  // Done for both commands and before the result is checked, so that the backend learns of
  // failures as well. It gets the callback's own code, while the caller of this method just gets
  // kGameFailedNotice.
  KytSdkCommSvc::response_punish_result(&account, request.room_id_, result, frame.transaction_id_);
  if (result == 0) return 0;
  // The callback has failed in both cases, whatever the first text says.
  SDK_LOG_PLAYER_LIMITED(kLogError, account, "%s, ret: %d",
                         punishes ? "fail to send back punish result" : "punish user failed",
                         result);
  return kGameFailedNotice;
}

}  // namespace kyt_sdk_impl
