// The block that RC6 and MARS work on: 16 bytes, read as four little-endian words.
#pragma once

#include <array>
#include <bit>
#include <cstdint>
#include <cstring>

namespace ky_cipher {

constexpr size_t kBlockBytes = 16;
using Words = std::array<uint32_t, 4>;
using Key = std::array<uint8_t, 16>;

static_assert(std::endian::native == std::endian::little, "the bytes are copied into the words");

inline Words load_words(const uint8_t* bytes) {
  Words words;
  memcpy(words.data(), bytes, kBlockBytes);
  return words;
}

inline void store_words(const Words& words, uint8_t* bytes) {
  memcpy(bytes, words.data(), kBlockBytes);
}

}  // namespace ky_cipher
