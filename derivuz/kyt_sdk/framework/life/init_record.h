// The init record, C:\TEMP\kyt_sdk_init.log: a line about each start of the library, also about
// failed ones, for people who look into a game server's trouble later.
#pragma once

#include <cstdint>

namespace kyt_sdk_impl::KytSdkFramework {

void dump_important_init_info(int32_t init_result);

}  // namespace kyt_sdk_impl::KytSdkFramework
