// The game's callbacks are set before the plugin is activated, so there is one for every notice of
// the backend. A later call of the getter replaces them one after the other. A notice that comes at
// that moment, on the thread that drives proc, goes to the old callback or to the new one.
#include "derivuz/kyt_sdk/interface/features/security/safe_mode.h"

#include <atomic>
#include <cstdio>

#include "commlib/qollib/text/bounded_copy.h"
#include "derivuz/kyt_sdk/interface/features/feature.h"
#include "derivuz/kyt_sdk/plugins/safe_mode/safemode_plugin.h"
#include "derivuz/kyt_sdk/plugins/session_request.h"

namespace kyt_sdk_impl {
namespace {

using KytSdkAccountAdapter::from_public;
using KytSdkAccountAdapter::to_public;

// The game's callbacks.
std::atomic<int32_t (*)(const YufSdkSafemodeUpdate*)> on_safemode_update{nullptr};
// Neither this nor `set_verify_result` is null once yuf_sdk_safemode_init_new has accepted the
// callbacks, because it fills a gap with one of the two functions below.
std::atomic<int32_t (*)(const YufSdkVerifyUrl*)> set_verify_url{nullptr};
std::atomic<int32_t (*)(const YufSdkVerifyResult*)> set_verify_result{nullptr};

// These two are used if the game leaves out the callback.
int32_t yuf_sdk_on_set_verify_url_internal(const YufSdkVerifyUrl*) {
  SDK_LOG(kLogInfo, "yuf_sdk_on_set_verify_url_internal");
  return 0;
}

int32_t yuf_sdk_on_set_verify_result(const YufSdkVerifyResult*) {
  SDK_LOG(kLogInfo, "yuf_sdk_on_set_verify_result");
  return 0;
}

// Tells the game of a new status. The level, the type of event and the code are passed on; the
// other members of `status` appear only in the log.
int32_t tell_game(const AccountRecord& account, const RspSafemodeStatus& status) {
  YufSdkSafemodeUpdate update = {to_public(account), status.stat_level_, status.event_type_, {}};
  // Limited by the size of the game's array. The log below prints this copy, not the text in the
  // notice.
  text_in(status.safe_code_).copy(update.safe_code, sizeof(update.safe_code));
  SDK_LOG_PLAYER(kLogDebug, account,
                 "in safemode_plugin_callback_proc, recv YUF_SDK_PLUGIN_SAFEMODE_UPDATE, "
                 "msg_type_: %u, ipc_days_: %u, stat_level_: %u, has_verify_mb_: %u, "
                 "event_type_: %u, safe_code_: %s",
                 YUF_SDK_PLUGIN_SAFEMODE_UPDATE, status.ipc_days_, status.stat_level_,
                 status.has_verify_mb_, status.event_type_, update.safe_code);
  // `update` lives on this stack, so the game may use the pointer only until its callback returns.
  const int32_t result = call_game(on_safemode_update.load(), &update);
  if (result == 0) return 0;
  SDK_LOG_PLAYER_LIMITED(kLogError, account,
                         "in safemode_plugin_callback_proc, recv YUF_SDK_PLUGIN_SAFEMODE_UPDATE, "
                         "msg_type_: %u, fail to update safemode info, ret: %d",
                         YUF_SDK_PLUGIN_SAFEMODE_UPDATE, result);
  return result;
}

// Logs `line`, and calls the game. If the callback fails, logs the line again as an error.
template <class Notice>
int32_t log_and_call(int32_t (*callback)(const Notice*), const Notice& notice, const char* line) {
  const AccountRecord account = from_public(notice.account);
  // `line` holds texts of the backend, so it is an argument of "%s" and never the format itself: a
  // '%' in an address would otherwise be read as a conversion.
  SDK_LOG_PLAYER(kLogDebug, account, "%s", line);
  const int32_t result = call_game(callback, &notice);
  if (result != 0) SDK_LOG_PLAYER_LIMITED(kLogError, account, "%s, ret: %d", line, result);
  return result;
}

int32_t tell_game(const AccountRecord& account, const SafemodeVerifyUrlRsp& reply) {
  // Room for all texts of the reply, which can't be longer than the record, and 256 bytes for the
  // words and numbers around them. A longer line would be cut by snprintf.
  char line[sizeof(reply) + 256];
  snprintf(line, sizeof(line),
           "in safemode_plugin_callback_proc, recv YUF_SDK_PLUGIN_SAFEMODE_RSP_VERIFY_URL, "
           "msg_type_: %u, channel_id_: %u, room_id_: %u, uin_: %u, trace_id_: %s, result_: %u, "
           "scene_: %u, url_: %s",
           YUF_SDK_PLUGIN_SAFEMODE_RSP_VERIFY_URL, reply.channel_id_, reply.room_id_, reply.uin_,
           reply.trace_id_, reply.result_, reply.scene_, reply.url_);
  // The type of the notice follows from the callback alone, which is why it can be written as a
  // plain list in braces. The list goes by position: the result comes before the scene here, and
  // after it in the overload for SafemodeVerifyResultRsp.
  return log_and_call(
      set_verify_url.load(),
      {to_public(account), reply.trace_id_, reply.result_, reply.scene_, reply.url_, {}}, line);
}

int32_t tell_game(const AccountRecord& account, const SafemodeVerifyResultRsp& reply) {
  char line[sizeof(reply) + 256];
  snprintf(line, sizeof(line),
           "in safemode_plugin_callback_proc_ex, recv YUF_SDK_PLUGIN_SAFEMODE_RSP_VERIFY_RESULT, "
           "msg_type_: %u, channel_id_: %u, room_id_: %u, uin_: %u, trace_id_: %s, scene_: %u, "
           "result_: %u",
           YUF_SDK_PLUGIN_SAFEMODE_RSP_VERIFY_RESULT, reply.channel_id_, reply.room_id_, reply.uin_,
           reply.trace_id_, reply.scene_, reply.result_);
  // Here the scene comes before the result, the other way round than in the notice of the address.
  return log_and_call(set_verify_result.load(),
                      {to_public(account), reply.trace_id_, reply.scene_, reply.result_, {}}, line);
}

int32_t safemode_plugin_callback_proc(void* record) {
  const auto& notice = *static_cast<const SafemodeNotice*>(record);
  // The type held in the body picks the overload of tell_game. A new kind of notice needs an
  // overload of its own, or this doesn't compile. The result of the game's callback goes back to
  // the plugin.
  return std::visit([&](const auto& body) { return tell_game(notice.account, body); }, notice.body);
}

}  // namespace

int32_t yuf_sdk_safemode_init_new(const SafemodeInitData* callbacks) {
  // Only the callback for updates is required. A refusal here leaves callbacks that were set
  // before untouched.
  if (!callbacks || !callbacks->on_safemode_update_) {
    SDK_LOG_LIMITED(kLogError, "yuf_sdk_safemode_init_new, invalid args");
    return kInvalidCall;
  }
  // Copies the three pointers, by their position in SafemodeInitData, so the game's struct isn't
  // needed after this call.
  const auto [on_update, on_page, on_result] = *callbacks;
  // Stored on each call, also when the plugin is already active or the activation below then
  // fails. The profile export differs: there the first callback stays.
  on_safemode_update = on_update;
  set_verify_url = on_page ? on_page : yuf_sdk_on_set_verify_url_internal;
  set_verify_result = on_result ? on_result : yuf_sdk_on_set_verify_result;

  static FeatureActivation activation("kyt_sdk_safemode_init_new fail. err=");
  const int32_t result =
      activation.activate({{KytSdkPluginId::kSafeMode, safemode_plugin_callback_proc}});
  if (result == 0) SDK_LOG(kLogInfo, "[CheckPoint], init yuf safemode successful");
  return result;
}

int32_t yuf_sdk_get_verify_url(const YufSdkVerifyUrlRequest* request) {
  return at_edge_or(kPluginRefused, [&]() -> int32_t {
    if (!request || !request->trace_id) {
      SDK_LOG_LIMITED(kLogError, "kyt_sdk_get_verify_url, invalid req");
      return kInvalidCall;
    }
    // Starts as zeros, so the members that aren't set below travel as 0.
    SafemodeVerifyUrlReq body{};
    // A `trace_id` that is too long for the record is cut, not refused.
    QOL_LIB::bounded_strcpy(body.trace_id_, request->trace_id);
    // Only 8 bits travel. The log below prints the scene as the game gave it.
    body.scene_ = static_cast<uint8_t>(request->scene);
    // The type of the body tells the plugin which request this is;
    // yuf_sdk_server_get_safe_mode_update_info_v1 uses the same message with a SafemodeUpdateReq.
    SafemodePluginMsg message = {from_public(request->account), body};
    SDK_LOG_PLAYER(kLogInfo, message.account,
                   "[checkpoint] kyt_sdk_get_verify_url, trace_id_: %s, scene_: %u", body.trace_id_,
                   request->scene);
    // 0 means only that the request was taken. The page's address comes later, through
    // `set_verify_url`.
    const int32_t result = KytSdkFramework::ask<SafemodePlugin>(message);
    if (result == 0) return 0;
    SDK_LOG_PLAYER_LIMITED(kLogError, message.account,
                           "kyt_sdk_get_verify_url, notify fail. err=%d", result);
    return kPluginRefused;
  });
}

// Asks the backend for a player's status with the game's session attached. It isn't in the table
// below, which holds only yuf_sdk_get_verify_url. Returns kInvalidCall for a bad request and
// kPluginRefused if the plugin fails.
int32_t yuf_sdk_server_get_safe_mode_update_info_v1(const SafemodeUpdateRequest* request) {
  if (!request) {
    SDK_LOG_LIMITED(kLogError, "invalid safe mode update request");
    return kInvalidCall;
  }
  const AccountRecord account = from_public(request->account);
  // The address is cut to 63 characters in the log, so it needn't end in a NUL.
  SDK_LOG_PLAYER(kLogDebug, account, "recv safe mode update request, len: %u, client_ip: %.63s",
                 request->session_len, request->client_ip);
  // Must come before make_session_request, which builds the message from the whole record. A
  // session that fills the array exactly is allowed.
  if (request->session_len > sizeof(request->session)) {
    SDK_LOG_LIMITED(kLogError, "invalid safe mode update request, session length: %u",
                    request->session_len);
    return kInvalidCall;
  }
  SafemodePluginMsg message = {account, make_session_request<SafemodeUpdateReq>(*request)};
  const int32_t result = KytSdkFramework::ask<SafemodePlugin>(message);
  if (result == 0) return 0;
  SDK_LOG_LIMITED(kLogError, "get safe update request notify fail. ret=%d", result);
  return kPluginRefused;
}

}  // namespace kyt_sdk_impl

const YufSdkSafemodeInterf* yuf_sdk_get_safemode_interf(const SafemodeInitData* callbacks) {
  using namespace kyt_sdk_impl;
  static constexpr YufSdkSafemodeInterf table = {yuf_sdk_get_verify_url};
  return at_edge([&]() -> const YufSdkSafemodeInterf* {
    // Null callbacks are refused inside this call, so they give a null table like a failed
    // activation.
    if (const int32_t result = yuf_sdk_safemode_init_new(callbacks); result != 0) {
      SDK_LOG_LIMITED(kLogError, "safemode interface init mew fail. err=%d", result);
      return nullptr;
    }
    SDK_LOG(kLogInfo, "kyt_sdk_get_safemode_interf success");
    return &table;
  });
}
