// The safe-mode object of include/kyt_sdk/server_api.h.
#include <atomic>

#include "commlib/qollib/text/bounded_copy.h"
#include "derivuz/kyt_sdk/base/log/log.h"
#include "derivuz/kyt_sdk/interface/at_edge.h"
#include "derivuz/kyt_sdk/interface/feature_activation.h"
#include "derivuz/kyt_sdk/interface/features/security/safe_mode.h"
#include "derivuz/kyt_sdk/interface/server_api/game_records.h"

namespace kyt_sdk_impl {
namespace {

std::atomic<YufSdkSafeModeCallback> game_callback{nullptr};

int32_t yuf_sdk_on_set_safemode_callback_internal(const YufSdkSafemodeUpdate* update) {
  constexpr size_t kLongestSafeCode = 9;
  const YufSdkSafeModeCallback tell_game = game_callback;
  if (!tell_game) {
    SDK_LOG_LIMITED(kLogError, "yuf sdk server safe mode callback is nerver set");
    return kNoGameFunction;
  }
  YufSdkSafeModeUpdateInfo info = {server_account_of(update->account), update->stat_level,
                                   update->event_type, ""};
  QOL_LIB::bounded_strcpy(info.safe_code, update->safe_code, kLongestSafeCode);
  return tell_game(&info);
}

int32_t set_safe_mode_result_callback(YufSdkSafeModeCallback callback) {
  if (!callback) return kBadRecord;
  if (keep_first(game_callback, callback))
    SDK_LOG(kLogDebug, "set yuf_sdk_safe_mode_callback, %p", reinterpret_cast<void*>(callback));
  return 0;
}

int32_t get_safe_mode_update_info(const YufSdkGetSafeModeUpdateRequest* given) {
  if (!given || !game_callback) return kBadRecord;
  const auto request = session_of<SafemodeUpdateRequest>(*given);
  return at_edge([&] { return yuf_sdk_server_get_safe_mode_update_info_v1(&request); });
}

}  // namespace
}  // namespace kyt_sdk_impl

const YufSdkServerSafeModeObject* __yuf_sdk_server_get_safe_mode_object() {
  using namespace kyt_sdk_impl;
  static constexpr YufSdkServerSafeModeObject object = {set_safe_mode_result_callback,
                                                        get_safe_mode_update_info};
  static constexpr SafemodeInitData callbacks = {yuf_sdk_on_set_safemode_callback_internal, nullptr,
                                                 nullptr};
  return table_after([] { return yuf_sdk_safemode_init_new(&callbacks); }, object,
                     "safe mode init fail, ret=");
}
