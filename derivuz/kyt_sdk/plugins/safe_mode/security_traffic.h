// What both plugins in this folder need: they send through the business proxy, and write a bill of
// each request and of each answer.
#pragma once

#include <cstdint>
#include <initializer_list>
#include <string_view>

#include "commlib/comm/frame/app_data.h"
#include "commlib/comm/protocol/account.ksb.h"
#include "commlib/comm/services_id.h"

namespace kyt_sdk_impl {

inline constexpr ServicesId kVerificationService(5610, 0);

// Returns 0 or -1.
int32_t send_security_request(uint32_t command, ServicesId receiver, const AccountRecord& account,
                              const AppData& request);

// Writes a bill. `event` says what has happened. More about it stands in `texts` and `numbers`, for
// which a bill has separate columns.
void write_security_bill(uint32_t log_type, const AccountRecord& account, std::string_view event,
                         std::initializer_list<std::string_view> texts,
                         std::initializer_list<int64_t> numbers);

}  // namespace kyt_sdk_impl
