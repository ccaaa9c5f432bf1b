// The road of a packet that a player's protection module sends through the game:
//
//   plain anti-cheat data, alone or behind a dp head ──────────────▶ kAntiData
//   a game channel package ──▶ what it hides or carries, unwrapped ─▶ kChannelData
//
// The configuration, and for dp heads the packet's first bytes, tell which it is.
#pragma once

#include <cstdint>
#include <span>

#include "derivuz/kyt_sdk/plugins/anti_cheat/channel_package.h"

namespace kyt_sdk_impl {

// 0 when the packet was sent, or was none for the backend; 3 when something was wrong with it
// or with sending it. The packet may hold anything. Any thread may call it.
int32_t proc_recv_anti_data(const PacketContext& context, std::span<const uint8_t> packet);

}  // namespace kyt_sdk_impl
