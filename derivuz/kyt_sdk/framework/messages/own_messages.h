// The messages that the library sends to the backend in its own name, and not for a player.
//
// The access token and the version report must arrive. If one of them couldn't be sent, or may have
// been lost on its way, it is "owed": the proc loop then sends the token again, and the
// configuration thread sends the report again.
#pragma once

#include <cstdint>
#include <optional>
#include <string>

#include "derivuz/kyt_sdk/link/address/proxy.h"

namespace kyt_sdk_impl {

namespace KytSdkFramework {

// Sends the access token, by which the backend knows this game. Each start does this.
void send_auth_token(const std::string& token);

// Sends the token again if it is owed, and the backend was reached at least once.
void send_auth_token_if_owed();

// The connections' loss listener: see KytSdkTCPEventHandler::set_loss_listener().
void note_lost_message(std::optional<uint32_t> command);

}  // namespace KytSdkFramework

namespace KytSdkFrameworkHelper {

// Sends a keep-alive packet to kDataProxy or kBusiProxy.
void send_keepalive_pkg(uint32_t proxy_type);

// Sends the version report. The game id goes into the frame's head. Returns 0, or the reason why
// the report wasn't sent.
int32_t send_version_report_v3(uint32_t game_id);

// Whether the report must be sent again.
bool is_version_report_owed();

}  // namespace KytSdkFrameworkHelper
}  // namespace kyt_sdk_impl
