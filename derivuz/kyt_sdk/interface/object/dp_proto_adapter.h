// KytSdkDpProtoAdapter adds and removes the dp head (protocol/dp/pc_dp_head.ksb) of packets that a
// game passes through the C++ object. The game and its clients send and get packets without it:
//
//   up      payload                          ──▶  dp head, payload
//   down    four zeros, dp head, payload     ──▶  payload
//
// The zeros come from plugins/anti_cheat/to_client/client_data.cpp.
//
// By default, the head also reaches the backend. With the setting is_detect_up_proto_type_, the
// plugin for clients' packets takes it off again.
#pragma once

#include <cstdint>
#include <optional>
#include <span>
#include <vector>

#include "commlib/comm/protocol/account.ksb.h"

namespace kyt_sdk_impl::KytSdkDpProtoAdapter {

using Packet = std::span<const uint8_t>;

// Tells whether a packet of a client needs a dp head. All do, except encrypted packages of the
// game's channel.
//
// Returns 0 with the answer in `*needed`. Returns -1 if the packet has less than four bytes, or
// ksb::kInputShort if it is a package of the game's channel whose head is cut short. The account is
// for the log.
int32_t is_need_add_dp_head(const AccountRecord& account, Packet packet, bool* needed);

// Tells whether a packet for a client has a dp head that must be cut off. Returns the same results.
int32_t is_need_cut_dp_head(const AccountRecord& account, Packet packet, bool* needed);

// Puts a dp head and the payload into `headed`. Returns false if both together have more than 65536
// bytes. `headed` is then empty.
bool add_dp_pkg_head(Packet payload, std::vector<uint8_t>* headed);

// Returns the payload, which is a part of the packet's own memory. Returns nothing if the dp head
// is cut short, or if it says that the payload isn't anti-cheat data.
std::optional<Packet> cut_dp_pkg_head(Packet packet);

}  // namespace kyt_sdk_impl::KytSdkDpProtoAdapter
