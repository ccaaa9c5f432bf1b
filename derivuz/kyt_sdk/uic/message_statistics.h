// The statistics of the text check's messages: the game's, the requests and the replies.
#pragma once

#include <cstdint>

#include "commlib/qollib/os/time/clock.h"
#include "derivuz/kyt_sdk/base/statistics/stat_id.h"
#include "include/kyt_sdk/module_text_check.h"

namespace kyt_sdk_impl {

inline uint64_t microseconds_since(QOL_Time_Value uptime) {
  return (QOL_OS::get_uptime() - uptime).to_usec();
}

// Counts `done` by the duration if the result is 0, and `failed` by the result otherwise. stat_id.h
// tells the unit of the duration.
void count_result(int32_t result, KytSdkStatId done, KytSdkStatId failed, uint64_t duration);

void count_client_msg(const UicClientMsg& message, int32_t result, uint64_t microseconds);

}  // namespace kyt_sdk_impl
