#pragma once

#include <cstdint>

namespace kyt_sdk_impl {

// Accounts that the library makes itself have this platform. Games may give another one for a PC.
inline constexpr uint16_t kPcPlatform = 3;

// Whether a client on this platform runs on a PC. All other platforms are mobile ones.
constexpr bool is_pc_platform(uint32_t plat_id) { return plat_id == 2 || plat_id == kPcPlatform; }

}  // namespace kyt_sdk_impl
