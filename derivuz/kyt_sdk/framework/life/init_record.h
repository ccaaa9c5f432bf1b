// The init record: a line about every start of the library, also failed ones, that stays in
// C:\TEMP\kyt_sdk_init for whoever looks into a game server later.
#pragma once

#include <cstdint>

namespace kyt_sdk_impl::KytSdkFramework {

void dump_important_init_info(int32_t init_result);

}  // namespace kyt_sdk_impl::KytSdkFramework
