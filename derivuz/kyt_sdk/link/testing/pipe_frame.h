// For a pipe, a frame is a block that begins with its own length.
#pragma once

#include <cstdint>
#include <string>

#include "commlib/ksb/runtime/byte_order.h"

inline std::string pipe_frame(uint32_t length, char fill = 'x') {
  std::string bytes(length, fill);
  ksb::store(bytes.data(), length);
  return bytes;
}

// Returns an empty text for null.
inline std::string copy_of_frame(const void* frame) {
  return frame ? std::string(static_cast<const char*>(frame), ksb::load<uint32_t>(frame)) : "";
}
