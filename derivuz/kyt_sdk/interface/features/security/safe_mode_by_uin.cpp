// Safe mode for older games, whose players are numbers. This file uses the table for newer games,
// and gives it callbacks of its own (kAdapters). These replace the account in each notice by the
// player's number, and pass the notice on to the callback that the older game has set last.
#include <atomic>
#include <charconv>
#include <cstring>
#include <optional>

#include "commlib/qollib/text/text.h"
#include "derivuz/kyt_sdk/base/sdk_state.h"
#include "derivuz/kyt_sdk/interface/features/feature.h"
#include "derivuz/kyt_sdk/interface/features/security/safe_mode.h"

namespace kyt_sdk_impl {
namespace {

template <class Notice>
using GameCallback = std::atomic<int32_t (*)(const Notice*)>;

GameCallback<KytSdkSafemodeUpdate> on_safemode_update{nullptr};
GameCallback<KytSdkVerifyUrl> set_verify_url{nullptr};
GameCallback<KytSdkVerifyResult> set_verify_result{nullptr};

// Returns the player's number. Some accounts have it as a signed number, so it may be negative.
// Returns nothing if the account is an openid: digits at its beginning would be the number of
// another player.
std::optional<uint32_t> uin_of(const KytSdkAccount& player) {
  const char* const end = player.account_ + strlen(player.account_);
  int64_t number = 0;
  const auto [rest, error] = std::from_chars(QOL_LIB::skip_space(player.account_), end, number);
  if (error != std::errc() || rest != end) return {};
  if (number < INT32_MIN || number > UINT32_MAX) return {};
  return static_cast<uint32_t>(number);
}

// The record of an older game has the player's number in place of the account. Behind that, both
// records are the same.
template <class Older, class Newer>
int32_t tell_game(const GameCallback<Older>& callback, const char* name, const Newer& notice) {
  constexpr size_t kRest = sizeof(Newer) - sizeof(Newer::account);
  static_assert(sizeof(Older) == sizeof(Older::uin) + kRest);
  const auto function = callback.load();
  if (!function) {
    SDK_LOG_LIMITED(kLogError, "g_kyt_sdk_safemode_init_info.%s is not inited", name);
    return kCallFailed;
  }
  const auto uin = uin_of(notice.account);
  if (!uin) {
    SDK_LOG_PLAYER_LIMITED(kLogError, KytSdkAccountAdapter::from_public(notice.account),
                           "the account is no number");
    return kInvalidCall;
  }
  Older older;
  older.uin = *uin;
  memcpy(reinterpret_cast<char*>(&older) + sizeof(Older::uin),
         reinterpret_cast<const char*>(&notice) + sizeof(Newer::account), kRest);
  return function(&older);
}

constexpr SafemodeInitData kAdapters = {
    [](auto* update) { return tell_game(on_safemode_update, "on_safemode_update_", *update); },
    [](auto* page) { return tell_game(set_verify_url, "set_verify_url_", *page); },
    [](auto* result) { return tell_game(set_verify_result, "set_verify_result_", *result); },
};

int32_t kyt_sdk_safemode_get_verify_url(const KytSdkVerifyUrlRequest* request) {
  return at_edge_or(kPluginRefused, [&]() -> int32_t {
    if (!request) {
      SDK_LOG_LIMITED(kLogError, "NULL req.");
      return kInvalidCall;
    }
    AccountRecord account =
        KytSdkAccountAdapter::make_uin_account(request->uin, KytSdkFramework::get_game_id(), 0);
    KytSdkAccountAdapter::repair_world_id_if_need(&account);
    const YufSdkVerifyUrlRequest newer = {
        KytSdkAccountAdapter::to_public(account), request->trace_id, request->scene, {}};
    return yuf_sdk_get_verify_url(&newer);
  });
}

}  // namespace
}  // namespace kyt_sdk_impl

const KytSdkSafemodeInterf* kyt_sdk_get_safemode_interf(const KytSdkSafemodeInitInfo* callbacks) {
  using namespace kyt_sdk_impl;
  static constexpr KytSdkSafemodeInterf table = {kyt_sdk_safemode_get_verify_url};
  return at_edge([&]() -> const KytSdkSafemodeInterf* {
    if (!callbacks) return nullptr;
    on_safemode_update = callbacks->on_safemode_update_;
    set_verify_url = callbacks->set_verify_url_;
    set_verify_result = callbacks->set_verify_result_;
    if (!yuf_sdk_get_safemode_interf(&kAdapters)) {
      SDK_LOG_LIMITED(kLogError, "fail to init safemode.");
      return nullptr;
    }
    SDK_LOG(kLogInfo, "succ to init safemode");
    return &table;
  });
}
