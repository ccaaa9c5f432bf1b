// The exports of include/kyt_sdk/sensitive_operations.h.
#include "include/kyt_sdk/sensitive_operations.h"

#include "derivuz/kyt_sdk/interface/features/feature.h"
#include "derivuz/kyt_sdk/plugins/safe_mode/secopt_verify_plugin.h"

namespace kyt_sdk_impl {
namespace {

// The game's callbacks, set right before the plugin is activated and never changed afterwards.
YufSdkSensitiveInitInfo game;

// Copies the text into an array that is filled with zeros, and cuts it so that one of them stays.
// Returns the length of the copy.
template <class Byte, size_t size>
uint16_t put(std::string_view text, Byte (&field)[size]) {
  return static_cast<uint16_t>(text.copy(reinterpret_cast<char*>(field), size - 1));
}

// The game's records differ in their members. Each gets those parts of the answer that it has
// members for.
template <class Record>
int32_t tell_game(int32_t (*callback)(const Record*), const char* name,
                  const SecoptVerifyAnswer& answer) {
  Record record{};
  record.account = KytSdkAccountAdapter::to_public(answer.account);
  record.seq = answer.seq;
  record.result = answer.result;
  if constexpr (requires { record.url; }) put(answer.url, record.url);
  if constexpr (requires { record.title; }) {
    record.title_len = put(answer.title, record.title);
    record.tip_len = put(answer.tip, record.tip);
  }
  const int32_t result = call_game(callback, &record);
  if (result != 0)
    SDK_LOG_PLAYER_LIMITED(kLogError, answer.account, "%s failed, ret: %d", name, result);
  return result;
}

int32_t secoptverify_plugin_callback_proc(void* record) {
  const auto& answer = *static_cast<const SecoptVerifyAnswer*>(record);
  switch (answer.kind) {
    case SecoptVerifyAnswer::kLimitInfo:
      return tell_game(game.set_limit_info_, "g_set_limit_info_", answer);
    case SecoptVerifyAnswer::kVerifyResult:
      return tell_game(game.set_verify_result_, "g_set_verify_result_", answer);
    case SecoptVerifyAnswer::kManageUrl:
      return tell_game(game.set_manage_url_, "g_set_manage_url_", answer);
  }
  return kInvalidCall;
}

int32_t yuf_sdk_sensitive_init(const YufSdkSensitiveInitInfo* callbacks) {
  if (!callbacks || !callbacks->set_limit_info_ || !callbacks->set_verify_result_ ||
      !callbacks->set_manage_url_) {
    SDK_LOG_LIMITED(kLogError, "yuf_sdk_sensitive_init, invalid args");
    return kInvalidCall;
  }
  static FeatureActivation activation("yuf_sdk_sensitive_init fail. err=");
  bool first = false;
  const int32_t result = activation.activate(
      {{KytSdkPluginId::kSecoptVerify, secoptverify_plugin_callback_proc}}, [&] {
        game = *callbacks;
        first = true;
      });
  // Unlike other getters, this one succeeds only once, as sensitive_operations.h says.
  if (first) return result;
  SDK_LOG_LIMITED(kLogError, "yuf_sdk_sensitive_init, s_kyt_sdk_secoptverify_inited = true");
  return kCallFailed;
}

template <class Body>
int32_t send(const Body& body) {
  SecoptVerifyPluginMsg message = {body.account_info_, body};
  const int32_t result = KytSdkFramework::ask<SecoptVerifyPlugin>(message);
  if (result == 0) return 0;
  SDK_LOG_PLAYER_LIMITED(kLogError, message.account, "notify fail. err=%d", result);
  return kPluginRefused;
}

int32_t yuf_sdk_sensitive_query_limit(const YufSdkLimitQuery* query) {
  return at_edge_or(kPluginRefused, [&]() -> int32_t {
    if (!query) {
      SDK_LOG_LIMITED(kLogError, "yuf_sdk_sensitive_query_limit, invalid req");
      return kInvalidCall;
    }
    const std::string_view title = text_in(query->verify_title);
    const std::string_view scene = text_in(query->action_scene);
    VerifyMethodReq body{};
    body.account_info_ = KytSdkAccountAdapter::from_public(query->account);
    body.seq_ = query->seq;
    body.op_type_id_ = query->op_id;
    body.op_title_len_ = put(title, body.op_title_);
    body.op_scene_len_ = put(scene, body.op_scene_);
    body.interface_type_ = query->action_type;
    SDK_LOG_PLAYER(kLogInfo, body.account_info_,
                   "[checkpoint] yuf_sdk_sensitive_query_limit, seq_: %d, op_id_: %d, "
                   "verify_title_: %.*s, action_scene_: %.*s, action_type_: %d",
                   query->seq, query->op_id, TEXT_ARGUMENTS(title), TEXT_ARGUMENTS(scene),
                   query->action_type);
    return send(body);
  });
}

int32_t yuf_sdk_sensitive_get_manage_url(const YufSdkManageUrlRequest* request) {
  return at_edge_or(kPluginRefused, [&]() -> int32_t {
    if (!request) {
      SDK_LOG_LIMITED(kLogError, "yuf_sdk_sensitive_get_manage_url, invalid req");
      return kInvalidCall;
    }
    ManageUrlReq body{};
    body.account_info_ = KytSdkAccountAdapter::from_public(request->account);
    body.seq_ = request->seq;
    body.type_ = request->type;
    SDK_LOG_PLAYER(kLogInfo, body.account_info_,
                   "[checkpoint] yuf_sdk_sensitive_get_manage_url, seq_: %d, type_: %d",
                   request->seq, request->type);
    return send(body);
  });
}

int32_t not_supported(const void*) {
  return at_edge([] {
    SDK_LOG_LIMITED(kLogFatal, "do not support the inteface for this sdk version");
    return 0;
  });
}

}  // namespace
}  // namespace kyt_sdk_impl

using namespace kyt_sdk_impl;

const YufSdkSensitiveInterf* yuf_sdk_get_sensitive_interf(
    const YufSdkSensitiveInitInfo* callbacks) {
  static constexpr YufSdkSensitiveInterf table = {yuf_sdk_sensitive_query_limit,
                                                  yuf_sdk_sensitive_get_manage_url};
  return at_edge([&]() -> const YufSdkSensitiveInterf* {
    if (const int32_t result = yuf_sdk_sensitive_init(callbacks); result != 0) {
      SDK_LOG_LIMITED(kLogError, "yuf_sdk_get_sensitive_interf fail. err=%d", result);
      return nullptr;
    }
    SDK_LOG(kLogInfo, "yuf_sdk_get_sensitive_interf success");
    return &table;
  });
}

const YufSdkSensitiveInterf* kyt_sdk_get_sensitive_interf(
    const YufSdkSensitiveInitInfo* callbacks) {
  return yuf_sdk_get_sensitive_interf(callbacks);
}

const KytSdkSensitiveInterf* kyt_sdk_get_sensitive_interf_ex(const void* callbacks) {
  static constexpr KytSdkSensitiveInterf table = {not_supported, not_supported};
  return at_edge([&]() -> const KytSdkSensitiveInterf* {
    if (!callbacks) {
      SDK_LOG_LIMITED(kLogError, "init interface fail, invalid args");
      return nullptr;
    }
    SDK_LOG(kLogInfo, "[CheckPoint] init sensitive interf succ");
    return &table;
  });
}
