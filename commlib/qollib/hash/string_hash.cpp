/*
 * Runs four string hashes through one loop. Each function gives fold() its start value and a step
 * that mixes in one byte, and an empty text returns the start value. Unsigned numbers wrap at 64
 * bits, which is part of the result.
 */
#include "commlib/qollib/hash/string_hash.h"

namespace QOL_LIB {
namespace {

// Returns the hash after step(hash, byte, index) was called for each byte.
template <typename Step>
uint64_t fold(uint64_t hash, const void* data, size_t length, Step step) {
  // Bytes are read as unsigned, so 0xff counts as 255 and not as -1.
  const auto* bytes = static_cast<const uint8_t*>(data);
  for (size_t i = 0; i < length; ++i) hash = step(hash, bytes[i], i);
  return hash;
}

}  // namespace

uint64_t djb_hash(const void* data, size_t length) {
  // For "a", this is 5381 * 33 + 97 = 177670.
  return fold(5381, data, length, [](uint64_t h, uint64_t byte, size_t) { return h * 33 + byte; });
}

uint64_t bkdr_hash(const void* data, size_t length) {
  return fold(0, data, length, [](uint64_t h, uint64_t byte, size_t) { return h * 131 + byte; });
}

uint64_t js_hash(const void* data, size_t length) {
  return fold(1315423911, data, length,
              [](uint64_t h, uint64_t byte, size_t) { return h ^ ((h << 5) + byte + (h >> 2)); });
}

uint64_t ap_hash(const void* data, size_t length) {
  return fold(0, data, length, [](uint64_t h, uint64_t byte, size_t i) {
    // The index counts from 0, so the first byte takes the step without the complement.
    return i % 2 == 0 ? h ^ ((h << 7) ^ byte ^ (h >> 3)) : h ^ ~((h << 11) ^ byte ^ (h >> 5));
  });
}

}  // namespace QOL_LIB
