// The backend measures how long data take to a player's client and back. For this it sends packages
// into which the library writes its time. The clients' answers go to the backend unchanged.
#pragma once

#include <cstdint>
#include <span>

namespace kyt_sdk_impl {

// Writes the time, in milliseconds since 1970, into such a package. Other data aren't changed.
// Returns 0, or ksb::kInputShort if the package was cut short, which is then not changed either.
int32_t proc_special_antibot_pkg(std::span<uint8_t> data, uint64_t now);

}  // namespace kyt_sdk_impl
