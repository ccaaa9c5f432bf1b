// KytSdkTicketPlugin issues tickets, and sends the backend a copy of each.
//
//   content   the account, the time and a random number
//   key       16 hexadecimal digits: the CRC-32 of the game's token, and that random number
//   ticket    the enciphered content, the CRC-32 of the plain content, and the sealed key, all of
//             this as Base64
//
// The content is enciphered by RC6 with the key. The key is sealed for the backend (key_sealer.h).
//
// No log line and no bill contains a ticket or its key.
#pragma once

#include <cstdint>

#include "derivuz/kyt_sdk/framework/plugin/feature_plugin.h"
#include "include/kyt_sdk/ticket.h"

namespace kyt_sdk_impl {

struct TicketPluginMsg {
  const AccountRecord& account;
  YufSdkTicket& ticket;  // gets the ticket, even if the copy can't be sent to the backend
};

class KytSdkTicketPlugin final
    : public FeaturePlugin<KytSdkTicketPlugin, KytSdkPluginId::kTicket, TicketPluginMsg> {
 public:
  // Reads the key file. Succeeds even if the file is missing or has no usable key.
  int32_t init(void* argument) override;

 private:
  friend FeaturePlugin;
  KytSdkTicketPlugin();

  int32_t from_game(TicketPluginMsg& request) override;
};

}  // namespace kyt_sdk_impl
