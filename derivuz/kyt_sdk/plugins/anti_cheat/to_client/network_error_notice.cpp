/*
 * Looks at the connections to the two proxies and, if one is broken, builds a notice on the stack
 * and sends it to the PC client in pieces. The notice is packed first, behind room for two heads,
 * because the second head needs its length.
 */
#include "derivuz/kyt_sdk/plugins/anti_cheat/to_client/network_error_notice.h"

#include <cinttypes>

#include "derivuz/kyt_sdk/base/log/log.h"
#include "derivuz/kyt_sdk/base/own_service.h"
#include "derivuz/kyt_sdk/base/settings/configuration.h"
#include "derivuz/kyt_sdk/framework/plugin/client_sending.h"
#include "derivuz/kyt_sdk/link/connection/connection_table.h"
#include "derivuz/kyt_sdk/plugins/anti_cheat/channel_package.h"
#include "derivuz/kyt_sdk/plugins/anti_cheat/to_client/pieces_for_pc.h"
#include "derivuz/kyt_sdk/protocol/channel/client_packages.ksb.h"

namespace kyt_sdk_impl {
namespace {

// Returns the network_status_ of NotifyGamesvrInfo, or 0 if no connection is broken.
uint32_t network_status() {
  // The two values add up to a bit mask: 1 for the data proxy alone, 2 for the busi proxy alone, 3
  // for both.
  const auto& connections = KytSdkEventHandlerMgr::instance();
  return (connections.is_some_handler_status_invalid(kDataProxy) ? 1 : 0) +
         (connections.is_some_handler_status_invalid(kBusiProxy) ? 2 : 0);
}

}  // namespace

int32_t notify_gamesvr_network_error_if_need(const AccountRecord& account) {
  if (!KytSdkFramework::if_notify_gamesvr_network_error()) return 0;
  const uint32_t status = network_status();
  if (status == 0) return 0;

  NotifyGamesvrInfo info;
  info.construct();
  info.account_info_ = account;
  info.game_server_ip_ = KytSdkSelfSvcInfo::instance().local_ip();
  info.network_status_ = status;

  // The package consists of an empty transfer head, its own head and the notice.
  constexpr size_t kHeadAt = sizeof(CSChannelTransHead);
  constexpr size_t kBodyAt = kHeadAt + sizeof(GameChannelPkgHead);
  // The zeros are the empty transfer head, since nothing is written in front of kHeadAt.
  uint8_t package[512] = {};
  size_t length = 0;
  int32_t result = info.pack_to_buffer(package + kBodyAt, sizeof(package) - kBodyAt, &length);
  if (result == 0) {
    GameChannelPkgHead head;
    head.construct();  // this notice has no version, so version_ stays 0
    head.cmd_ = kNoticeOfGameServer;
    // The length counts this head and the notice, but not the transfer head, which is nevertheless
    // sent.
    head.pkg_len_ = static_cast<uint16_t>(sizeof(head) + length);
    head.pack_to_buffer(package + kHeadAt, sizeof(head), nullptr);
    result = send_pc_game_channel_proto_data(account, {package, kBodyAt + length},
                                             KytSdkCommSvc::send_data_to_client_directly);
  }
  if (result != 0) {
    SDK_LOG_PLAYER_LIMITED(kLogError, account, "fail to pack and send yqchannel data, ret: %d",
                           result);
    // Errors of packing and of sending both end here; only the log has the code.
    return -1;
  }
  SDK_LOG_PLAYER_LIMITED(kLogError, account, "notify gamesvr(IP=%" PRIu64 ") network error",
                         uint64_t{info.game_server_ip_});
  return 0;
}

}  // namespace kyt_sdk_impl
