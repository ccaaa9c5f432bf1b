// If a player's protection module starts while this game server has lost the backend, the module is
// told so. Then it knows why it gets no answers.
#pragma once

#include <cstdint>

#include "commlib/comm/protocol/account.ksb.h"

namespace kyt_sdk_impl {

// Sends the PC client a notice if there is no connection to one of the proxies. Returns -1 if the
// notice can't be sent, and otherwise 0.
int32_t notify_gamesvr_network_error_if_need(const AccountRecord& account);

}  // namespace kyt_sdk_impl
