// What the framework itself sends to the backend. The token and the version are sent again when
// that fails, or when their connection breaks before they have left.
#pragma once

#include <cstdint>
#include <string>

#include "derivuz/kyt_sdk/link/address/proxy.h"

namespace kyt_sdk_impl {

namespace KytSdkFramework {

// After every init: what the backend knows this game by.
void send_auth_token(const std::string& token);

// Once more, when that failed or the backend was away, and it is there now.
void send_auth_token_if_owed();

// The link calls it when it loses a frame.
void note_lost_message(uint32_t command);

}  // namespace KytSdkFramework

namespace KytSdkFrameworkHelper {

// Keeps the links to a proxy from falling asleep.
void send_keepalive_pkg(uint32_t proxy_type);

// Once a day. 0, or why the frame wasn't sent.
int32_t send_version_report_v3(uint32_t game_id);

// Whether the last one has to be sent again.
bool is_version_report_owed();

}  // namespace KytSdkFrameworkHelper
}  // namespace kyt_sdk_impl
