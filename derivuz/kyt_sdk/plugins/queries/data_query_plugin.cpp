#include "derivuz/kyt_sdk/plugins/queries/data_query_plugin.h"

#include "commlib/comm/frame/app_frame.h"
#include "commlib/qollib/text/bounded_copy.h"
#include "derivuz/kyt_sdk/base/account/account_adapter.h"
#include "derivuz/kyt_sdk/base/result_code.h"
#include "derivuz/kyt_sdk/base/statistics/reporter.h"
#include "derivuz/kyt_sdk/plugins/forwarded_frame.h"
#include "derivuz/kyt_sdk/plugins/plugin_result.h"
#include "derivuz/kyt_sdk/protocol/commands.h"
#include "derivuz/kyt_sdk/protocol/service/player_query.ksb.h"

namespace kyt_sdk_impl {
namespace {

constexpr ServicesId kQueryService(5097, 0);

int32_t send_query_data_info_req(const DataQueryRequest& question) {
  const AccountRecord account = KytSdkAccountAdapter::from_public(question.account);
  GameQueryReq query{};
  query.account_info_ = account;
  query.client_version_ = question.cli_ver;
  query.client_ip_ = question.client_ip;
  char* const name = reinterpret_cast<char*>(query.player_name_);
  if (question.role_name)
    QOL_LIB::bounded_strcpy(name, question.role_name, sizeof(query.player_name_) - 1);
  query.query_type_ = question.query_type;
  query.game_event_ = question.game_event;
  query.world_id_ = account.world_id_;

  const int32_t result = forward_frame(commands::kDataQuery, kQueryService, account, query);
  if (result == kEncodeFailed) return kQueryFrameTooBig;
  if (result != 0) {
    SDK_LOG_PLAYER_LIMITED(kLogError, account, "send query pkg failed, ret: %d", result);
    return kQueryNotSent;
  }
  SDK_LOG_PLAYER(kLogDebug, account, "succ send query user data pkg, name: %s, type: %d, event: %u",
                 name, query.query_type_, query.game_event_);
  return 0;
}

}  // namespace

KytSdkDataQueryPlugin::KytSdkDataQueryPlugin()
    : FeaturePlugin({.not_inited = kPluginNotInited,
                     .no_message = kNoQuery,
                     .no_message_text = "notify_data is NULL"}) {}

int32_t KytSdkDataQueryPlugin::from_game(const DataQueryRequest& question) {
  constexpr uint32_t kQueryUserData = 1;  // the only kind of message
  const int32_t result = send_query_data_info_req(question);
  count(KytSdkStatId::kQueries, kQueryUserData);
  if (result != 0) count(KytSdkStatId::kQueriesFailed, kQueryUserData);
  return result;
}

int32_t KytSdkDataQueryPlugin::from_backend(const Comm_App_Frame& frame,
                                            const AccountRecord& account) {
  const uint32_t command = frame.frame_command_;
  int32_t result = kCommandUnknown;
  if (command == commands::kDataQueryReply)
    result = proc_data_query_result(frame, account);
  else
    SDK_LOG_PLAYER_LIMITED(kLogError, account, "recv invalid cmd %u", command);
  count(KytSdkStatId::kQueryReplies, command);
  if (result != 0) count(KytSdkStatId::kQueryRepliesFailed, command);
  return result;
}

int32_t KytSdkDataQueryPlugin::proc_data_query_result(const Comm_App_Frame& frame,
                                                      const AccountRecord& account) {
  GameQueryRsp reply{};
  if (const int32_t result = frame.appdata_decode(reply); result != 0) {
    SDK_LOG_PLAYER_LIMITED(kLogError, account, "unpack data query rsp pkg failed, ret: %d", result);
    return kBodyInvalid;
  }
  SDK_LOG_PLAYER(kLogDebug, account,
                 "recv query from %u|%u, result: %u, value: %u, type: %u, info len: %hu",
                 frame.send_service_.services_type_, frame.send_service_.services_id_,
                 reply.query_result_, reply.query_value_, reply.query_type_, reply.query_info_len_);
  const Callback tell_game = callback();
  if (!tell_game) {
    SDK_LOG_PLAYER_LIMITED(kLogError, account, "NULL callback");
    return kNoQueryCallback;
  }
  KytSdkQueryUserDataResult answer = {.account = KytSdkAccountAdapter::to_public(account),
                                      .query_type = reply.query_type_,
                                      .query_result = reply.query_result_,
                                      .query_value = reply.query_value_,
                                      .query_info_len = reply.query_info_len_,
                                      .query_info = reply.query_info_};
  const int32_t result = tell_game(&answer);
  if (result != 0) SDK_LOG_PLAYER_LIMITED(kLogError, account, "callback failed, ret: %d", result);
  return result;
}

}  // namespace kyt_sdk_impl
