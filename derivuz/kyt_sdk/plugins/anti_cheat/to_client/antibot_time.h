// The backend measures how long data take to a player's client and back: two of its packages
// pass with the times of all who touched them.
#pragma once

#include <cstdint>
#include <span>

namespace kyt_sdk_impl {

// Puts the time, in milliseconds since 1970, into such a package. 0 for any other data too;
// ksb::kInputShort for a package that was cut short. It stays as it was then.
int32_t proc_special_antibot_pkg(std::span<uint8_t> data, uint64_t now);

}  // namespace kyt_sdk_impl
