/*
 * Checks a game's session report and passes it to the plugin that sends it to the backend; the
 * getter activates that plugin before it gives out the table.
 */
#include "derivuz/kyt_sdk/interface/features/reports/game_session.h"

#include "derivuz/kyt_sdk/interface/features/feature.h"
#include "derivuz/kyt_sdk/plugins/reports/game_session_plugin.h"

namespace kyt_sdk_impl {

int32_t yuf_sdk_game_session_init() {
  static FeatureActivation activation("yuf_sdk_game_session_init fail. ret=");
  const int32_t result = activation.activate({{KytSdkPluginId::kGameSession}});
  if (result == 0) SDK_LOG(kLogInfo, "[CheckPoint], init yuf game session successful");
  return result;
}

int32_t yuf_sdk_report_session(const GameSessionInfo* report) {
  return at_edge_or(kPluginRefused, [&]() -> int32_t {
    if (!report) {
      SDK_LOG_LIMITED(kLogError, "invalid session");
      return kInvalidCall;
    }
    // At most 63 characters of the address are printed, so an array without a NUL isn't read past
    // its end.
    SDK_LOG_PLAYER(kLogDebug, KytSdkAccountAdapter::from_public(report->account),
                   "recv game session, len: %u, client_ip: %.63s", report->session_len,
                   report->client_ip);
    // A full array is allowed: 1024 bytes pass and 1025 are refused. Checked before the plugin
    // sees the record, since the length is the game's own claim.
    if (report->session_len > sizeof(report->session)) {
      SDK_LOG_LIMITED(kLogError, "invalid session length: %u", report->session_len);
      return kInvalidCall;
    }
    const int32_t result = KytSdkFramework::ask<KytSdkGameSessionPlugin>(*report);
    if (result == 0) return 0;
    SDK_LOG_LIMITED(kLogError, "notify fail. ret=%d", result);
    // A failure of the plugin is kPluginRefused here, not the kCallFailed of the event log.
    return kPluginRefused;
  });
}

}  // namespace kyt_sdk_impl

const YufSdkGameSessionInterf* yuf_sdk_get_game_session_interf() {
  using namespace kyt_sdk_impl;
  static constexpr YufSdkGameSessionInterf table = {yuf_sdk_report_session};
  return table_after(yuf_sdk_game_session_init, table, "kyt_sdk_game_session_init fail. ret=");
}
