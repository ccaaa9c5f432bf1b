// CallbackData: the game's own bytes, kept beside a picture or a profile request until they go
// back with its answer.
#pragma once

#include <algorithm>
#include <cstdint>
#include <cstring>

namespace kyt_sdk_impl {

struct CallbackData {
  static constexpr uint16_t kLongest = 1024;

  // `data` may be null.
  void assign(const void* data, uint16_t data_length) {
    length = data ? std::min(data_length, kLongest) : 0;
    if (length > 0) memcpy(bytes, data, length);
    bytes[length] = '\0';  // for games that keep a text here
  }

  uint16_t length = 0;
  char bytes[kLongest + 1];
};

}  // namespace kyt_sdk_impl
