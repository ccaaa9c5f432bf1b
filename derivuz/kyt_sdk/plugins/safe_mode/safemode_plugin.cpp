#include "derivuz/kyt_sdk/plugins/safe_mode/safemode_plugin.h"

#include "commlib/comm/frame/app_frame.h"
#include "derivuz/kyt_sdk/base/bounded_text.h"
#include "derivuz/kyt_sdk/plugins/plugin_result.h"
#include "derivuz/kyt_sdk/plugins/safe_mode/security_traffic.h"
#include "derivuz/kyt_sdk/protocol/commands.h"

namespace kyt_sdk_impl {
namespace {

constexpr ServicesId kStatusService(12004, 0);

int32_t send(const AccountRecord& account, SafemodeVerifyUrlReq& request) {
  constexpr uint32_t kType = YUF_SDK_PLUGIN_SAFEMODE_REQ_VERIFY_URL;
  SDK_LOG_PLAYER(kLogDebug, account, "recv msg type: %u", kType);
  const int32_t result =
      send_security_request(commands::kSafeModePageRequest, kVerificationService, account, request);
  SDK_LOG_PLAYER(kLogInfo, account, "kyt_sdk_get_verify_url, trace_id_: %s, scene_: %u, ret: %d",
                 request.trace_id_, request.scene_, result);
  write_security_bill(1002, account, "verify url req", {request.trace_id_},
                      {result, kType, request.scene_});
  return result;
}

int32_t send(const AccountRecord& account, SafemodeUpdateReq& request) {
  constexpr uint32_t kType = YUF_SDK_PLUGIN_SAFEMODE_REQ_UPDATE;
  SDK_LOG_PLAYER(kLogDebug, account, "recv msg type: %u", kType);
  const int32_t result =
      send_security_request(commands::kSafeModeStatusRequest, kStatusService, account, request);
  // In this kind of bill, the session comes first, and the bill's label only behind it.
  const char* const session = reinterpret_cast<const char*>(request.session_);
  write_security_bill(
      1005, account, {session, strnlen(session, request.session_len_)},
      {"req safemode update", request.client_ip_},
      {result, kType, request.channel_id_, request.room_id_, request.uin_, request.session_len_});
  return result;
}

// Logs a notice and writes its bill. `result` is what the game's callback has returned.
void record(const AccountRecord& account, const RspSafemodeStatus& status, int32_t result) {
  constexpr uint32_t kType = YUF_SDK_PLUGIN_SAFEMODE_UPDATE;
  const std::string_view safe_code = text_in(status.safe_code_);
  SDK_LOG_PLAYER(kLogInfo, account,
                 "recv YUF_SDK_PLUGIN_SAFEMODE_UPDATE, ret: %d, msg_type_: %u, ipc_days_: %u, "
                 "stat_level_: %u, has_verify_mb_: %u, event_type_: %u, safe_code: %.*s",
                 result, kType, status.ipc_days_, status.stat_level_, status.has_verify_mb_,
                 status.event_type_, TEXT_ARGUMENTS(safe_code));
  write_security_bill(1001, account, "safemode update", {safe_code},
                      {result, kType, status.ipc_days_, status.stat_level_, status.has_verify_mb_,
                       status.event_type_});
}

void record(const AccountRecord& account, const SafemodeVerifyUrlRsp& page, int32_t result) {
  constexpr uint32_t kType = YUF_SDK_PLUGIN_SAFEMODE_RSP_VERIFY_URL;
  SDK_LOG_PLAYER(kLogInfo, account,
                 "recv RSP_KYTSDK_SAFEMODE_VERIFY_URL, ret: %d, msg_type_: %u, channel_id_: %u, "
                 "room_id_: %u, uin_: %u, trace_id_: %s, result_: %u, scene_: %u, url_: %s",
                 result, kType, page.channel_id_, page.room_id_, page.uin_, page.trace_id_,
                 page.result_, page.scene_, page.url_);
  write_security_bill(
      1003, account, "verify url rsp", {page.trace_id_, page.url_},
      {result, kType, page.channel_id_, page.room_id_, page.uin_, page.result_, page.scene_});
}

void record(const AccountRecord& account, const SafemodeVerifyResultRsp& end, int32_t result) {
  constexpr uint32_t kType = YUF_SDK_PLUGIN_SAFEMODE_RSP_VERIFY_RESULT;
  SDK_LOG_PLAYER(kLogInfo, account,
                 "recv RSP_KYTSDK_SAFEMODE_VERIFY_RESULT, ret:%d,  msg_type_: %u, channel_id_: %u, "
                 "room_id_: %u, uin_: %u, trace_id_: %s, scene_: %u, result_: %u",
                 result, kType, end.channel_id_, end.room_id_, end.uin_, end.trace_id_, end.scene_,
                 end.result_);
  write_security_bill(
      1004, account, "verify result", {end.trace_id_},
      {result, kType, end.channel_id_, end.room_id_, end.uin_, end.scene_, end.result_});
}

}  // namespace

SafemodePlugin::SafemodePlugin()
    : FeaturePlugin({kSecurityNotInited, kNoSecurityMessage, "safemode plugin is not init",
                     "null notify data"}) {}

int32_t SafemodePlugin::from_game(SafemodePluginMsg& request) {
  return std::visit([&](auto& body) { return send(request.account, body); }, request.body);
}

int32_t SafemodePlugin::from_backend(const Comm_App_Frame& frame, const AccountRecord& account) {
  switch (frame.frame_command_) {
    case commands::kSafeModeStatus:
      return hand_on<RspSafemodeStatus>(frame, account, "update");
    case commands::kSafeModePageReply:
      return hand_on<SafemodeVerifyUrlRsp>(frame, account, "veirify url");
    case commands::kSafeModeResult:
      return hand_on<SafemodeVerifyResultRsp>(frame, account, "veirify result");
    default:
      SDK_LOG_LIMITED(kLogError, "invalid cmd: %u", frame.frame_command_);
      return 0;
  }
}

template <class Body>
int32_t SafemodePlugin::hand_on(const Comm_App_Frame& frame, const AccountRecord& account,
                                const char* name) {
  SafemodeNotice notice = {account, Body{}};
  Body& body = std::get<Body>(notice.body);
  if (const int32_t result = frame.appdata_decode(body); result != 0) {
    SDK_LOG_LIMITED(kLogError, "fail to unpack safemode %s pkg, ret: %d", name, result);
    return kSafeModeNoticeInvalid;
  }
  const Callback tell_game = callback();
  if (!tell_game) {
    SDK_LOG_LIMITED(kLogError, "NULL callback handler");
    return kNoSafeModeCallback;
  }
  const int32_t result = tell_game(&notice);
  record(account, body, result);
  return result;
}

}  // namespace kyt_sdk_impl
