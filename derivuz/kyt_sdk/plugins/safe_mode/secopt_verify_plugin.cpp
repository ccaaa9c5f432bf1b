#include "derivuz/kyt_sdk/plugins/safe_mode/secopt_verify_plugin.h"

#include <memory>

#include "commlib/comm/frame/app_frame.h"
#include "derivuz/kyt_sdk/base/bounded_text.h"
#include "derivuz/kyt_sdk/plugins/plugin_result.h"
#include "derivuz/kyt_sdk/plugins/safe_mode/security_traffic.h"
#include "derivuz/kyt_sdk/protocol/commands.h"

namespace kyt_sdk_impl {
namespace {

using Callback = IKytSdkPlugin::Callback;

// In the log, these two kinds of request are called 24 and 27. SafemodeMsgType has further numbers.
int32_t send(const AccountRecord& account, VerifyMethodReq& request) {
  SDK_LOG_PLAYER(kLogDebug, account, "recv msg type: 24");
  const int32_t result = send_security_request(commands::kVerifyMethodsRequest,
                                               kVerificationService, account, request);
  const std::string_view title = text_in(request.op_title_, request.op_title_len_);
  const std::string_view scene = text_in(request.op_scene_, request.op_scene_len_);
  SDK_LOG_PLAYER(kLogInfo, account,
                 "ret: %d, seq_: %u, op_type_id_: %u, op_option_: %d, interface_type_: %d, "
                 "op_title_len_: %u, op_title: %.*s, op_scene_len_: %u, op_scene_: %.*s",
                 result, request.seq_, request.op_type_id_, request.op_option_,
                 request.interface_type_, request.op_title_len_, TEXT_ARGUMENTS(title),
                 request.op_scene_len_, TEXT_ARGUMENTS(scene));
  write_security_bill(1101, account, "req limit info", {title, scene},
                      {result, request.seq_, request.op_type_id_, request.op_option_,
                       request.interface_type_, request.op_title_len_, request.op_scene_len_});
  return result;
}

int32_t send(const AccountRecord& account, ManageUrlReq& request) {
  SDK_LOG_PLAYER(kLogDebug, account, "recv msg type: 27");
  const int32_t result =
      send_security_request(commands::kManageUrlRequest, kVerificationService, account, request);
  SDK_LOG_PLAYER(kLogInfo, account, "ret: %d, seq_: %u, type_: %u", result, request.seq_,
                 request.type_);
  write_security_bill(1104, account, "req manage url", {}, {result, request.seq_, request.type_});
  return result;
}

void hand_on(const AccountRecord& account, const VerifyMethodRsp& reply, Callback tell_game) {
  SecoptVerifyAnswer answer = {.kind = SecoptVerifyAnswer::kLimitInfo,
                               .account = account,
                               .seq = reply.seq_,
                               .title = text_in(reply.title_, reply.title_len_),
                               .tip = text_in(reply.tip_, reply.tip_len_)};
  if (reply.option_count_ > 0) {
    const VerifyOption& first = reply.verify_options_[0];
    answer.result = first.error_code_;
    answer.url = text_in(first.url_, first.url_len_);
  }
  const int32_t result = tell_game(&answer);
  SDK_LOG_PLAYER(kLogInfo, account,
                 "ret: %d, seq_: %u, option_count_: %u, result: %d, no_option_reason_: %d, "
                 "interface_type_: %d, title_len_: %u, title: %.*s, tip_len_: %u, tip_: %.*s",
                 result, reply.seq_, reply.option_count_, answer.result, reply.no_option_reason_,
                 reply.interface_type_, reply.title_len_, TEXT_ARGUMENTS(answer.title),
                 reply.tip_len_, TEXT_ARGUMENTS(answer.tip));
  write_security_bill(
      1102, account, "rsp limit info", {answer.title, answer.tip},
      {result, reply.seq_, reply.option_count_, answer.result, reply.no_option_reason_,
       reply.interface_type_, reply.title_len_, reply.tip_len_});
}

void hand_on(const AccountRecord& account, const VerifyResultRsp& reply, Callback tell_game) {
  SecoptVerifyAnswer answer = {.kind = SecoptVerifyAnswer::kVerifyResult,
                               .account = account,
                               .seq = reply.seq_,
                               .result = static_cast<int32_t>(reply.result_),
                               .title = text_in(reply.title_, reply.title_len_),
                               .tip = text_in(reply.tip_, reply.tip_len_)};
  const int32_t result = tell_game(&answer);
  SDK_LOG_PLAYER(kLogInfo, account,
                 "ret: %d, seq_: %u, result_: %d, verify_type_: %d, title_len_: %u, title: %.*s, "
                 "tip_len_: %u, tip_: %.*s",
                 result, reply.seq_, reply.result_, reply.verify_type_, reply.title_len_,
                 TEXT_ARGUMENTS(answer.title), reply.tip_len_, TEXT_ARGUMENTS(answer.tip));
  write_security_bill(
      1103, account, "rsp verify result", {answer.title, answer.tip},
      {result, reply.seq_, reply.result_, reply.verify_type_, reply.title_len_, reply.tip_len_});
}

void hand_on(const AccountRecord& account, const ManageUrlRsp& reply, Callback tell_game) {
  SecoptVerifyAnswer answer = {.kind = SecoptVerifyAnswer::kManageUrl,
                               .account = account,
                               .seq = reply.seq_,
                               .result = reply.result_,
                               .url = text_in(reply.url_, reply.url_len_)};
  const int32_t result = tell_game(&answer);
  SDK_LOG_PLAYER(kLogInfo, account, "ret: %d, seq_: %u, result_: %d, url_len_: %u, url: %.*s",
                 result, reply.seq_, reply.result_, reply.url_len_, TEXT_ARGUMENTS(answer.url));
  write_security_bill(1105, account, "rsp manage url", {answer.url},
                      {result, reply.seq_, reply.result_, reply.url_len_});
}

}  // namespace

SecoptVerifyPlugin::SecoptVerifyPlugin()
    : FeaturePlugin({kSecurityNotInited, kNoSecurityMessage, "secoptverify plugin is not init",
                     "null notify data"}) {}

int32_t SecoptVerifyPlugin::from_game(SecoptVerifyPluginMsg& request) {
  return std::visit([&](auto& body) { return send(request.account, body); }, request.body);
}

int32_t SecoptVerifyPlugin::from_backend(const Comm_App_Frame& frame,
                                         const AccountRecord& account) {
  switch (frame.frame_command_) {
    case commands::kVerifyMethodsReply:
      return take<VerifyMethodRsp>(frame, account);
    case commands::kVerifyResult:
      return take<VerifyResultRsp>(frame, account);
    case commands::kManageUrlReply:
      return take<ManageUrlRsp>(frame, account);
    default:
      SDK_LOG_LIMITED(kLogError, "secoptverify plugin: recv unknow cmd=%d", frame.frame_command_);
      return 0;
  }
}

template <class Reply>
int32_t SecoptVerifyPlugin::take(const Comm_App_Frame& frame, const AccountRecord& account) {
  const auto reply = std::make_unique_for_overwrite<Reply>();
  if (const int32_t result = frame.appdata_decode(*reply); result != 0) {
    SDK_LOG_LIMITED(kLogError, "fail to unpack sensitive pkg, ret: %d", result);
    return kSensitiveAnswerInvalid;
  }
  const Callback tell_game = callback();
  if (!tell_game) {
    SDK_LOG_LIMITED(kLogError, "NULL callback handler");
    return kNoSensitiveCallback;
  }
  hand_on(account, *reply, tell_game);
  return 0;
}

}  // namespace kyt_sdk_impl
