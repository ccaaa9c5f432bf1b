#include "derivuz/kyt_sdk/plugins/reports/game_session_plugin.h"

#include "derivuz/kyt_sdk/base/account/account_adapter.h"
#include "derivuz/kyt_sdk/link/backend_sending.h"
#include "derivuz/kyt_sdk/plugins/plugin_result.h"
#include "derivuz/kyt_sdk/plugins/session_request.h"
#include "derivuz/kyt_sdk/protocol/commands.h"
#include "derivuz/kyt_sdk/protocol/dp/game_session.ksb.h"

namespace kyt_sdk_impl {

KytSdkGameSessionPlugin::KytSdkGameSessionPlugin()
    : FeaturePlugin({kSecurityNotInited, kNoSecurityMessage, "game session plugin is not init",
                     "null notify data"}) {}

int32_t KytSdkGameSessionPlugin::from_game(const GameSessionInfo& report) {
  const AccountRecord account = KytSdkAccountAdapter::from_public(report.account);
  auto request = make_session_request<GameSessionReq>(report);
  request.trigger_type_ = static_cast<uint16_t>(report.trigger_type);

  const int32_t result =
      KytSdkCommSvc::send_pkg_to_data_proxy(commands::kGameSession, &account, request);
  if (result != 0) {
    SDK_LOG_LIMITED(kLogError, "fail to send game session, ret: %d", result);
    return result;
  }
  SDK_LOG_PLAYER(kLogDebug, account,
                 "succ to send game session, len: %u, channel_id: %u, room_id: %u, "
                 "trigger_type: %u, client_ip: %s",
                 request.session_len_, request.channel_id_, request.room_id_, request.trigger_type_,
                 request.client_ip_);
  return 0;
}

}  // namespace kyt_sdk_impl
