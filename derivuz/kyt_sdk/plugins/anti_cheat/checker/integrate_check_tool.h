// An integration checker is a special client that tests whether a studio has built the library into
// its game server in the right way. KytSdkIntegrateCheckTool answers it: it logs the checker's
// packets, and sends them back to the client that they came from. server_calls.h has what the
// checker is told about a game's calls of the server API.
#pragma once

#include <cstdint>
#include <span>

#include "derivuz/kyt_sdk/plugins/anti_cheat/channel_package.h"

namespace kyt_sdk_impl::KytSdkIntegrateCheckTool {

// The commands of the checker's packages.
enum Command : uint32_t {
  kEchoRequest = 0x01350001,
  kEchoReply = 0x01350002,
  kEchoReport = 0x01350003,  // a PC client tells what it has got back
  kServerInfo = 0x01350005,
  kMobileEchoReport = 17900340,
};

// Looks at every packet of the game's channel, and answers it if it comes from the checker. Returns
// whether the packet must also be sent to the backend.
bool dump_recv_and_echo_client_if_need(const PacketContext& context,
                                       std::span<const uint8_t> packet);

// If the packet is a mobile client's report of what it has got back, logs it. This happens only
// while the setting is_echo_anti_data_ has all packets of mobile clients sent back.
void dump_mobile_client_echo_report_if_need(const PacketContext& context,
                                            std::span<const uint8_t> packet);

}  // namespace kyt_sdk_impl::KytSdkIntegrateCheckTool
