#pragma once

#include <string>
#include <string_view>

namespace kyt_sdk_impl {

// Returns what a log line may show of an access token: its first two characters, by which people
// can tell which token was used. Of a short token it shows none, since two would give too much
// away.
inline std::string mask_token(std::string_view token) {
  constexpr size_t kLong = 8;
  return std::string(token.substr(0, token.size() < kLong ? 0 : 2)) + "***";
}

}  // namespace kyt_sdk_impl
