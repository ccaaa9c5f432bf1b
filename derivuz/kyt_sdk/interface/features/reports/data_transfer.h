// Forwards a game's own data to a business service of the backend, for features of the library that
// need it. So far none does. Games use direct transfer, which is also in data_transfer.cpp
// (include/kyt_sdk/direct_transfer.h).
#pragma once

#include <cstdint>

#include "commlib/comm/protocol/account.ksb.h"
#include "include/kyt_sdk/direct_transfer.h"

namespace kyt_sdk_impl {

struct ForwardData {
  AccountRecord account;
  uint32_t data_len;  // at most 10240
  const uint8_t* data;
};

// Activates the plugin. Returns 0 or kCallFailed. The C++ object calls this
// (object/busi_object.cpp) for hosts that reach the plugin through the framework's function table.
int32_t kyt_sdk_data_trans_plugin_init();

// `forward_type` must be 1. Returns 0, kInvalidCall without data, or kCallFailed. While the
// settings have closed kInterfaceGameServerData, the data are dropped and the result is 0.
int32_t forward_gamesvr_data(const ForwardData* forward, uint32_t forward_type);

}  // namespace kyt_sdk_impl
