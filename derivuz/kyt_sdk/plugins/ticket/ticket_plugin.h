// KytSdkTicketPlugin issues tickets, and sends the backend a copy of each.
//
//   content   the account, the time and a random number, with their CRC-32
//   key       16 hexadecimal digits: the CRC-32 of the game's token, and that random number
//   ticket    the content under RC6 with the key, and the key sealed for the backend; as Base64
//
// Neither a ticket nor its key appears in a log or a bill.
#pragma once

#include <cstdint>

#include "derivuz/kyt_sdk/framework/plugin/feature_plugin.h"
#include "include/kyt_sdk/ticket.h"

namespace kyt_sdk_impl {

struct TicketPluginMsg {
  const AccountRecord& account;
  YufSdkTicket& ticket;  // filled also when only the backend's copy fails
};

class KytSdkTicketPlugin final
    : public FeaturePlugin<KytSdkTicketPlugin, KytSdkPluginId::kTicket, TicketPluginMsg> {
 public:
  // Reads the key file, and succeeds whatever stands there.
  int32_t init(void* argument) override;

 private:
  friend FeaturePlugin;
  KytSdkTicketPlugin();

  int32_t from_game(TicketPluginMsg& request) override;
};

}  // namespace kyt_sdk_impl
