#include "commlib/qollib/hash/crc.h"

#include <zlib.h>

#include <array>

namespace QOL_LIB {
namespace {

// How each value of a byte changes the CRC. 0xA001 is the polynomial 0x8005 with its bits reversed.
constexpr std::array<uint16_t, 256> kCrc16Table = [] {
  std::array<uint16_t, 256> table{};
  for (uint32_t byte = 0; byte < table.size(); ++byte) {
    uint32_t crc = byte;
    for (int bit = 0; bit < 8; ++bit) crc = crc & 1 ? crc >> 1 ^ 0xA001 : crc >> 1;
    table[byte] = static_cast<uint16_t>(crc);
  }
  return table;
}();

}  // namespace

uint16_t crc16(uint16_t start, const void* data, size_t length) {
  const auto* bytes = static_cast<const uint8_t*>(data);
  uint16_t crc = start;
  for (size_t i = 0; i < length; ++i) crc = crc >> 8 ^ kCrc16Table[(crc ^ bytes[i]) & 0xFF];
  return crc;
}

uint32_t crc32(uint32_t start, const void* data, size_t length) {
  if (length == 0) return start;  // for a null pointer, zlib would begin a new checksum
  // zlib inverts the bits before and after. This is undone here.
  return ~static_cast<uint32_t>(::crc32_z(~start, static_cast<const Bytef*>(data), length));
}

}  // namespace QOL_LIB
