// A player whose protection begins while this game server has lost the backend is told so: the
// protection module then knows why nobody answers.
#pragma once

#include <cstdint>

#include "commlib/comm/protocol/account.ksb.h"

namespace kyt_sdk_impl {

// Sends the PC client a notice when a connection to a proxy does not stand. 0, also when there
// was no need, or -1.
int32_t notify_gamesvr_network_error_if_need(const AccountRecord& account);

}  // namespace kyt_sdk_impl
