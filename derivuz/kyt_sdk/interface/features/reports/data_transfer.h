// The two ways in which a game sends data of its own. Direct transfer has its table in
// include/kyt_sdk/direct_transfer.h; forwarding to a business service, below, is in no table.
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

// 0 or kCallFailed.
int32_t kyt_sdk_data_trans_plugin_init();

// The only type is 1. 0, also while forwarding is switched off; kInvalidCall without data, or
// kCallFailed.
int32_t forward_gamesvr_data(const ForwardData* forward, uint32_t forward_type);

}  // namespace kyt_sdk_impl
