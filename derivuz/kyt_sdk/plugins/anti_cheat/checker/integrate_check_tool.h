// KytSdkIntegrateCheckTool shows to an integration checker that a game server has wired the
// library rightly: it logs the checker's packets, and sends them back to the client they
// came from. What it tells of the server API stands in server_calls.h.
#pragma once

#include <cstdint>
#include <span>

#include "derivuz/kyt_sdk/plugins/anti_cheat/channel_package.h"

namespace kyt_sdk_impl::KytSdkIntegrateCheckTool {

// The checker's packages.
enum Command : uint32_t {
  kEchoRequest = 0x01350001,
  kEchoReply = 0x01350002,
  kEchoReport = 0x01350003,  // what a PC client got back
  kServerInfo = 0x01350005,
  kMobileEchoReport = 17900340,
};

// Takes every packet of the game's channel, and answers it if it is the checker's. Whether the
// packet is for the backend too.
bool dump_recv_and_echo_client_if_need(const PacketContext& context,
                                       std::span<const uint8_t> packet);

// Logs what a mobile client got back, while all packets are echoed.
void dump_mobile_client_echo_report_if_need(const PacketContext& context,
                                            std::span<const uint8_t> packet);

}  // namespace kyt_sdk_impl::KytSdkIntegrateCheckTool
