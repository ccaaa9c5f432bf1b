// If a player's protection module starts while a connection to the backend is broken, the module is
// told so. Then it knows why it may get no answers.
#pragma once

#include <cstdint>

#include "commlib/comm/protocol/account.ksb.h"

namespace kyt_sdk_impl {

// Sends the PC client a notice if a connection to a proxy is broken, unless the setting
// is_notify_gamesvr_network_error_ is off. Returns -1 if the notice can't be sent, and otherwise 0.
int32_t notify_gamesvr_network_error_if_need(const AccountRecord& account);

}  // namespace kyt_sdk_impl
