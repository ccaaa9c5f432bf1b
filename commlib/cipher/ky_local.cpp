#include "commlib/cipher/ky_local.h"

#include <numeric>
#include <utility>

#include "commlib/cipher/mars.h"
#include "commlib/cipher/rc6.h"

namespace {

using ky_cipher::kBlockBytes;
using ky_cipher::Key;

// This block is enciphered to get the mask for the bytes at the end. It isn't all zeros, since data
// often has such blocks: enciphered, they would show the mask.
constexpr uint8_t kRestBlock[kBlockBytes] = {0xF0, 0xF1, 0xF2, 0xF3, 0xF4, 0xF5, 0xF6, 0xF7,
                                             0xF8, 0xF9, 0xFA, 0xFB, 0xFC, 0xFD, 0xFE, 0xFF};

// Returns the first 16 characters of the text. A shorter text is filled up with zeros.
Key key_from_text(const char* text) {
  Key key{};
  memcpy(key.data(), text, strnlen(text, key.size()));
  return key;
}

template <typename BlockCipher>
void crypt_blocks(const char* key, int direction, void* data, size_t length) {
  if (length == 0) return;
  const BlockCipher cipher(key_from_text(key));
  auto* bytes = static_cast<uint8_t*>(data);
  for (; length >= kBlockBytes; bytes += kBlockBytes, length -= kBlockBytes) {
    direction == kDecipher ? cipher.decipher(bytes) : cipher.encipher(bytes);
  }
  if (length == 0) return;
  uint8_t mask[kBlockBytes];
  memcpy(mask, kRestBlock, kBlockBytes);
  cipher.encipher(mask);
  for (size_t i = 0; i < length; ++i) bytes[i] ^= mask[i];
}

}  // namespace

void ky_local_rc6_crypt(const char* key, int direction, void* data, size_t length) {
  crypt_blocks<ky_cipher::Rc6>(key, direction, data, length);
}

void ky_local_mars_crypt(const char* key, int direction, void* data, size_t length) {
  crypt_blocks<ky_cipher::Mars>(key, direction, data, length);
}

void ky_local_subst_crypt(const char* key_text, int direction, void* data, size_t length) {
  if (length == 0) return;
  const Key key = key_from_text(key_text);
  uint8_t substitutes[256];
  std::iota(std::begin(substitutes), std::end(substitutes), uint8_t{0});
  uint8_t other = 0;
  for (size_t i = 0; i < 256; ++i) {
    other = static_cast<uint8_t>(other + substitutes[i] + key[i % key.size()]);
    std::swap(substitutes[i], substitutes[other]);
  }

  uint8_t originals[256];
  for (size_t i = 0; i < 256; ++i) originals[substitutes[i]] = static_cast<uint8_t>(i);
  const uint8_t* table = direction == kDecipher ? originals : substitutes;
  auto* bytes = static_cast<uint8_t*>(data);
  for (size_t i = 0; i < length; ++i) bytes[i] = table[bytes[i]];
}
