// Hands a client's data to the data proxy, with the head that tells whose they are.
//
// The bytes are copied once, into the frame.
#pragma once

#include <cstdint>
#include <span>

#include "commlib/comm/protocol/account.ksb.h"

namespace kyt_sdk_impl {

// Plain anti-cheat data, as kAntiData. 0 or an error.
int32_t send_anti_data_to_server(const AccountRecord& account, std::span<const uint8_t> data);

// What came through the game's channel, as kChannelData. A PC client puts the channel's
// transfer head in front itself; others get an empty one here.
enum class TransferHead { kAdd, kPresent };
int32_t send_channel_data_to_server(const AccountRecord& account, std::span<const uint8_t> data,
                                    TransferHead transfer_head);

}  // namespace kyt_sdk_impl
