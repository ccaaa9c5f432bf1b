// Some services lie behind the one that the data proxy reaches. What is for them travels as a
// whole frame inside another message, and is passed on as it is.
//
//   forward_frame(commands::kDataQuery, ServicesId(5097, 0), account, query);
#pragma once

#include <cstdint>

#include "commlib/comm/frame/app_data.h"
#include "commlib/comm/protocol/account.ksb.h"
#include "commlib/comm/services_id.h"

namespace kyt_sdk_impl {

// 0, kEncodeFailed when the data are too big for the inner frame, or -1 when it can't be sent.
int32_t forward_frame(uint32_t command, ServicesId receiver, const AccountRecord& account,
                      const AppData& data);

}  // namespace kyt_sdk_impl
