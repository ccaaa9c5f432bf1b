// A numbered report on its way to the integration checker, which listens in the player's client
// and in the backend.
//
//   item ──▶ SCReportServerInfInfo ──▶ package of the game's channel ─┬─▶ client
//                                                                     └─▶ SinkPkg ──▶ backend
#pragma once

#include <cstdint>

#include "commlib/comm/frame/app_data.h"
#include "include/kyt_sdk/server_api.h"

namespace kyt_sdk_impl::KytSdkIntegrateCheckTool {

// The items stand in protocol/service/server_info.ksb.
enum class ServerInfo : uint32_t {
  kRoleName = 1,
  kKeptAlive = 2,
  kDeleted = 3,
  kEnvironment = 4,
  kPacketSent = 5,
  kEchoFetched = 6,
  kFetchFrequency = 7,
  kFlood = 8,  // for the backend alone
  kTicket = 9,
};

// The client's copy may go through a callback of the game, which may call in again: hold no lock.
// The item has been read by then. A report that can't be sent is logged and lost.
void send_server_interface_info_to_checker(const YufSdkAccount& player, ServerInfo type,
                                           const AppData& item);

}  // namespace kyt_sdk_impl::KytSdkIntegrateCheckTool
