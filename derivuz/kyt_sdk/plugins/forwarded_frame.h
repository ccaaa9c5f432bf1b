// The data proxy can't reach every service directly. A message for such a service is packed as a
// whole frame into another message, whose receiver takes the inner frame out and passes it on.
//
//   forward_frame(commands::kDataQuery, ServicesId(5097, 0), account, query);
#pragma once

#include <cstdint>

#include "commlib/comm/frame/app_data.h"
#include "commlib/comm/protocol/account.ksb.h"
#include "commlib/comm/services_id.h"

namespace kyt_sdk_impl {

// Returns 0, kEncodeFailed if the data are too big for the inner frame, or -1 if the message can't
// be sent.
int32_t forward_frame(uint32_t command, ServicesId receiver, const AccountRecord& account,
                      const AppData& data);

}  // namespace kyt_sdk_impl
