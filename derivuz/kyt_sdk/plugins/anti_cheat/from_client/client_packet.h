// The way of a packet that a player's protection module sends to the backend through the game:
//
//   plain anti-cheat data, alone or behind a dp head ─────────────────────▶ kAntiData
//   a package of the game's channel ──▶ the packages in it are taken out ─▶ kChannelData
//
// The settings tell which kind the packets are. If they allow both kinds, the first bytes of a
// packet tell whether it begins with a dp head.
#pragma once

#include <cstdint>
#include <span>

#include "derivuz/kyt_sdk/plugins/anti_cheat/channel_package.h"

namespace kyt_sdk_impl {

// Returns 0 if the packet was sent, or if it isn't for the backend. Returns 3 if the packet is
// damaged or can't be sent. A packet that is shorter than the head of a channel package is an
// exception: it is logged and dropped, and the result is 0. The packet may contain any bytes. Any
// thread may call this function.
int32_t proc_recv_anti_data(const PacketContext& context, std::span<const uint8_t> packet);

}  // namespace kyt_sdk_impl
