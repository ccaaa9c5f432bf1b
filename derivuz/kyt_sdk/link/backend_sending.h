// KytSdkCommSvc sends messages to the backend, for the features of the library. Unlike io_helper.h,
// it knows the backend's service, and logs whose message could not be sent.
//
//   KytSdkCommSvc::send_pkg_to_data_proxy(commands::kPunishResult, &account, result, order_id);
//
// Any thread may call it. A message that can't be sent is lost.
#pragma once

#include <cstdint>

#include "commlib/comm/frame/app_data.h"
#include "commlib/comm/protocol/account.ksb.h"
#include "commlib/comm/services_id.h"
#include "derivuz/kyt_sdk/link/address/proxy.h"

namespace kyt_sdk_impl::KytSdkCommSvc {

inline constexpr ServicesId kBackendService(5500, 0);

// Sends a record, a protobuf message or plain bytes. `account` may be null. Returns 0 or -1.
int32_t send_pkg_to_backend(uint32_t command, const AccountRecord* account, const AppData& data,
                            ServicesId receiver, ServicesId proxy,
                            uint32_t backfill_transaction_id = 0);
int32_t send_pkg_to_backend(uint32_t command, const AccountRecord* account, const void* data,
                            uint16_t length, ServicesId receiver, ServicesId proxy);

// Does the same, to kBackendService, which gets most messages.
int32_t send_pkg_to_data_proxy(uint32_t command, const AccountRecord* account, const AppData& data,
                               uint32_t backfill_transaction_id = 0);

// Tells the backend what became of its order to punish a player: what the game answered. `room_id`
// and `backfill_transaction_id` are the room id and the transaction id of the order.
int32_t response_punish_result(const AccountRecord* account, uint16_t room_id, uint32_t result,
                               uint32_t backfill_transaction_id);

}  // namespace kyt_sdk_impl::KytSdkCommSvc
