// Converts numbers between the byte order of this machine and that of the wire, which has the most
// significant byte first.
#pragma once

#include <bit>
#include <cstdint>
#include <cstring>

namespace ksb {

inline uint8_t big_endian(uint8_t value) { return value; }
inline uint16_t big_endian(uint16_t value) {
  return std::endian::native == std::endian::big ? value : __builtin_bswap16(value);
}
inline uint32_t big_endian(uint32_t value) {
  return std::endian::native == std::endian::big ? value : __builtin_bswap32(value);
}
inline uint64_t big_endian(uint64_t value) {
  return std::endian::native == std::endian::big ? value : __builtin_bswap64(value);
}

// Read and write a number at any address: in a record or a frame, numbers aren't aligned.
template <class Number>
Number load(const void* from) {
  Number value;
  std::memcpy(&value, from, sizeof value);
  return value;
}
template <class Number>
void store(void* to, Number value) {
  std::memcpy(to, &value, sizeof value);
}

template <class Number>
Number load_big_endian(const void* from) {
  return big_endian(load<Number>(from));
}
template <class Number>
void store_big_endian(void* to, Number value) {
  store(to, big_endian(value));
}

}  // namespace ksb
