// What the two plugins of this room do alike: they send through the business proxy, and write a
// bill of each request and each answer.
#pragma once

#include <algorithm>
#include <cstdint>
#include <cstring>
#include <initializer_list>
#include <string_view>

#include "commlib/comm/frame/app_data.h"
#include "commlib/comm/protocol/account.ksb.h"
#include "commlib/comm/services_id.h"

namespace kyt_sdk_impl {

inline constexpr ServicesId kVerificationService(5610, 0);

// 0 or -1.
int32_t send_security_request(uint32_t command, ServicesId receiver, const AccountRecord& account,
                              const AppData& request);

void write_security_bill(uint32_t log_type, const AccountRecord& account, std::string_view text,
                         std::initializer_list<std::string_view> texts,
                         std::initializer_list<int64_t> numbers);

// The text in the first `count` bytes of an array. It ends at a NUL, and is short enough to get
// one behind it in an array of the same size.
template <class Byte, size_t size>
std::string_view counted_text(const Byte (&bytes)[size], size_t count = size) {
  const char* const text = reinterpret_cast<const char*>(bytes);
  return {text, strnlen(text, std::min(count, size - 1))};
}

}  // namespace kyt_sdk_impl
