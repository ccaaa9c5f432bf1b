// A PC client gets data in pieces of up to 16384 bytes, each in a package of the game's channel.
// piece_from_pc.cpp has the opposite direction.
#pragma once

#include <cstdint>
#include <span>

#include "commlib/comm/protocol/account.ksb.h"

namespace kyt_sdk_impl {

// One of the two functions in framework/plugin/client_sending.h.
using SendToClient = int32_t (*)(uint32_t business_type, const AccountRecord& account,
                                 const void* data, uint16_t length);

// Sends the pieces in their order, and stops at the first one that can't be sent. Returns 0, the
// result of `send` for that piece, or kBadArgument for no data or more than 255 pieces.
int32_t send_pc_game_channel_proto_data(const AccountRecord& account, std::span<const uint8_t> data,
                                        SendToClient send);

}  // namespace kyt_sdk_impl
