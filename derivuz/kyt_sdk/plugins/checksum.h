// The checksum that packages carry of their data.
#pragma once

#include <cstdint>
#include <span>

#include "commlib/qollib/crc.h"

namespace kyt_sdk_impl {

inline uint32_t checksum(std::span<const uint8_t> data) {
  return ~QOL_LIB::crc32(0xFFFFFFFF, data.data(), data.size());
}

}  // namespace kyt_sdk_impl
