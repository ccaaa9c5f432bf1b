// Checksums that show whether bytes arrived as they were sent.
//
//   uint32_t checksum = ~crc32(0xFFFFFFFF, data, length);  // the usual CRC-32
//   uint16_t checksum = crc16(0, data, length);            // CRC-16/ARC
//
// These two go on from the value that they are given, so data may come in pieces. They invert no
// bits: the caller does, as above.
#pragma once

#include <cstddef>
#include <cstdint>
#include <span>

namespace QOL_LIB {

uint16_t crc16(uint16_t start, const void* data, size_t length);
uint32_t crc32(uint32_t start, const void* data, size_t length);

// These compute crc32(0, ...) piece by piece, which isn't the usual CRC-32. The caller keeps the
// state between the calls.
inline void crc32_init(uint32_t* state) { *state = 0; }
inline void crc32_update(uint32_t* state, const void* data, size_t length) {
  *state = crc32(*state, data, length);
}
inline void crc32_update_out(uint32_t* state, const void* data, size_t length, uint32_t* out) {
  crc32_update(state, data, length);
  *out = *state;
}

// Returns the usual CRC-32 of data that is in one piece. Here the caller inverts nothing.
inline uint32_t checksum(std::span<const uint8_t> data) {
  return ~crc32(0xFFFFFFFF, data.data(), data.size());
}

}  // namespace QOL_LIB
