// Clients' packets and texts, with what comes back for them and the bills about them, and the ticks
// of players are nearly all that the link carries, and each alone is worth little. So wherever
// frames wait, these leave a part of the room to everything else: who joins and leaves,
// punishments, questions.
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
