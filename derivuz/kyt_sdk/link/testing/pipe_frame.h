// A frame as pipes see it: its own length, then anything.
#pragma once

#include <cstdint>
#include <string>

#include "commlib/ksb/runtime/byte_order.h"

inline std::string pipe_frame(uint32_t length, char fill = 'x') {
  std::string bytes(length, fill);
  ksb::store(bytes.data(), length);
  return bytes;
}

// Empty for none.
inline std::string copy_of_frame(const void* frame) {
  return frame ? std::string(static_cast<const char*>(frame), ksb::load<uint32_t>(frame)) : "";
}
