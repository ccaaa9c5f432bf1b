// KytSdkDpProtoAdapter: a PC client's dp packages share one connection with the packages of the
// game's channel. Inside the library a head tells them apart, which the game never sees.
//
//   up      payload                          ──▶  dp head, payload
//   down    four zeros, dp head, payload     ──▶  payload
#pragma once

#include <cstdint>
#include <optional>
#include <span>
#include <vector>

#include "commlib/comm/protocol/account.ksb.h"

namespace kyt_sdk_impl::KytSdkDpProtoAdapter {

using Packet = std::span<const uint8_t>;

// These two give 0, -1 for less than four bytes, or why the head of a channel's package can't be
// read. The account is for the log. On the way up, only an encrypted package needs no head.
int32_t is_need_add_dp_head(const AccountRecord& account, Packet packet, bool* needed);
int32_t is_need_cut_dp_head(const AccountRecord& account, Packet packet, bool* needed);

// False, and nothing in `headed`, when head and payload have more than 65536 bytes.
bool add_dp_pkg_head(Packet payload, std::vector<uint8_t>* headed);

// The payload, where it lies. Nothing when the head is cut short, or is not that of anti-cheat
// data.
std::optional<Packet> cut_dp_pkg_head(Packet packet);

}  // namespace kyt_sdk_impl::KytSdkDpProtoAdapter
