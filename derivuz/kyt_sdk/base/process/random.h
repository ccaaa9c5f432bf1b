#pragma once

#include <cstdint>

namespace kyt_sdk_impl {

// Returns a number for spreading load, or for telling things apart. It can be guessed: secrets come
// from the system's random source instead.
uint32_t kyt_sdk_random();

}  // namespace kyt_sdk_impl
