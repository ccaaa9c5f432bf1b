// Clients' packets and texts, with what comes back for them and the bills about them, and the ticks
// of players are nearly all that the link carries, and each alone is worth little. So wherever
// frames wait, these leave a part of the room to everything else: who joins and leaves,
// punishments, questions.
#pragma once

#include <cstdint>

namespace kyt_sdk_impl {

constexpr bool is_perishable(uint32_t command) {
  switch (command) {
    case 313003:  // packets from clients,
    case 313030:
    case 300001:  // for them,
    case 300035:
    case 57040009:  // and whether those could be sent
    case 310043:    // that a player is still here,
    case 25000013:  // texts,
    case 20140063:
    case 25000014:  // and their verdicts
    case 20140064:
    case 2000201:  // bills, and lines of the log
      return true;
    default:
      return false;
  }
}

}  // namespace kyt_sdk_impl
