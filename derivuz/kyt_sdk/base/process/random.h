// Numbers that spread load and tell things apart. They can be guessed: a secret comes
// from the system's random source.
#pragma once

#include <cstdint>

namespace kyt_sdk_impl {

uint32_t kyt_sdk_random();

}  // namespace kyt_sdk_impl
