// The statistics of what the game sends to the text check.
#pragma once

#include <cstdint>

#include "include/kyt_sdk/module_text_check.h"

namespace kyt_sdk_impl {

// Counts a message by how long it took, or by why it was refused.
void count_client_msg(const UicClientMsg& message, int32_t result, uint64_t microseconds);

}  // namespace kyt_sdk_impl
