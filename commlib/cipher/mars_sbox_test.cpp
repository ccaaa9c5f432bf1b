#include "commlib/cipher/mars_sbox.h"

#include <gtest/gtest.h>
#include <openssl/evp.h>

#include <cstring>
#include <vector>

namespace {

// Returns whether at least two of the four bytes are equal.
bool are_too_alike(uint32_t a, uint32_t b) {
  int same = 0;
  for (int shift = 0; shift < 32; shift += 8) same += ((a ^ b) >> shift & 255) == 0;
  return same >= 2;
}

// The designers' recipe: the words are SHA-1 digests of a counter and three constants. If a word is
// too much like a later one in its half of the box, it is multiplied by 3.
TEST(MarsSbox, FollowsItsRecipe) {
  std::vector<uint32_t> box(515);
  for (uint32_t i = 0; i < box.size(); i += 5) {
    const uint32_t input[] = {i, 0xb7e15162, 0x243f6a88, 0x02917d59};
    EVP_Digest(input, sizeof(input), reinterpret_cast<uint8_t*>(&box[i]), nullptr, EVP_sha1(),
               nullptr);
  }
  for (size_t i = 0; i < 512; ++i) {
    const size_t half_end = i < 256 ? 256 : 512;
    for (size_t later = i + 1; later < half_end; ++later) {
      if (are_too_alike(box[i], box[later])) {
        box[i] *= 3;
        break;
      }
    }
  }
  for (size_t i = 0; i < 512; ++i) EXPECT_EQ(ky_cipher::kMarsSbox[i], box[i]) << i;
}

}  // namespace
