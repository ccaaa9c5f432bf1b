// Sends a numbered report to the integration checker, and a copy to the backend.
//
//   item ──▶ SCReportServerInfInfo ──▶ package of the game's channel ─┬─▶ client
//                                                                     └─▶ SinkPkg ──▶ backend
#pragma once

#include <cstdint>

#include "commlib/comm/frame/app_data.h"
#include "include/kyt_sdk/server_api.h"

namespace kyt_sdk_impl::KytSdkIntegrateCheckTool {

// The record of each report's item is declared in protocol/service/server_info.ksb.
enum class ServerInfo : uint32_t {
  kRoleName = 1,
  kKeptAlive = 2,
  kDeleted = 3,
  kEnvironment = 4,
  kPacketSent = 5,
  kEchoFetched = 6,
  kFetchFrequency = 7,
  kFlood = 8,  // sent only to the backend
  kTicket = 9,
};

// A report that can't be sent is logged and lost.
void send_server_interface_info_to_checker(const YufSdkAccount& player, ServerInfo type,
                                           const AppData& item);

}  // namespace kyt_sdk_impl::KytSdkIntegrateCheckTool
