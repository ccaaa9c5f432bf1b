// Sends a client's data to the data proxy, behind a head that tells which server they come from.
// The bytes are copied only once, into the frame.
#pragma once

#include <cstdint>
#include <span>

#include "commlib/comm/protocol/account.ksb.h"

namespace kyt_sdk_impl {

// Sends plain anti-cheat data, as kAntiData. Returns 0 or an error.
int32_t send_anti_data_to_server(const AccountRecord& account, std::span<const uint8_t> data);

// Sends a package of the game's channel, as kChannelData. The backend expects a transfer head in
// front of it. The data of a piece (piece_from_pc.cpp) already begin with one. All other packages
// get an empty one here.
enum class TransferHead { kAdd, kPresent };
int32_t send_channel_data_to_server(const AccountRecord& account, std::span<const uint8_t> data,
                                    TransferHead transfer_head);

}  // namespace kyt_sdk_impl
