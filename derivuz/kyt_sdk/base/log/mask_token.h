// How an access token appears in a log line.
#pragma once

#include <string>
#include <string_view>

namespace kyt_sdk_impl {

// Its first two characters, so that people can tell which one was used; a short one
// would be given away by them.
inline std::string mask_token(std::string_view token) {
  constexpr size_t kLong = 8;
  return std::string(token.substr(0, token.size() < kLong ? 0 : 2)) + "***";
}

}  // namespace kyt_sdk_impl
