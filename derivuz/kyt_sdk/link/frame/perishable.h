// Nearly all frames of the link are perishable: clients' packets and texts, the replies to both,
// messages that a player is still here, bills, and lines of the log. There are many of them, and
// each one is worth little. So wherever frames wait for room, perishable frames leave a part of the
// room to all other frames: players who join and leave, punishments, and questions.
#pragma once

#include <cstdint>

#include "derivuz/kyt_sdk/protocol/commands.h"

namespace kyt_sdk_impl {

constexpr bool is_perishable(uint32_t command) {
  switch (command) {
    case commands::kAntiData:
    case commands::kChannelData:
    case commands::kDataForClient:
    case commands::kMoreDataForClient:
    case commands::kDataToClientAck:
    case commands::kTickUser:
    case commands::kTextRequest:
    case commands::kMultiTextRequest:
    case commands::kTextReply:
    case commands::kMultiTextReply:
    case commands::kLogRecord:
      return true;
    default:
      return false;
  }
}

}  // namespace kyt_sdk_impl
