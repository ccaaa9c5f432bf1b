// A PC client takes data in pieces of 16384 bytes, each a package of the game's channel. The
// way back is in piece_from_pc.cpp.
#pragma once

#include <cstdint>
#include <span>

#include "commlib/comm/protocol/account.ksb.h"

namespace kyt_sdk_impl {

// Either of the functions in framework/plugin/client_sending.h.
using SendToClient = int32_t (*)(uint32_t business_type, const AccountRecord& account,
                                 const void* data, uint16_t length);

// Sends the data's pieces in order. 0, kBadArgument for no data or more than 255 pieces, or what
// `send` gave for the first one that failed; those after it are not sent.
int32_t send_pc_game_channel_proto_data(const AccountRecord& account, std::span<const uint8_t> data,
                                        SendToClient send);

}  // namespace kyt_sdk_impl
