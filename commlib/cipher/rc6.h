// RC6 with 32-bit words, 20 rounds and a key of 16 bytes, as published by Rivest, Robshaw,
// Sidney and Yin in 1998.
#pragma once

#include <array>
#include <cstdint>

#include "commlib/cipher/block.h"

namespace ky_cipher {

class Rc6 {
 public:
  explicit Rc6(const Key& key);

  // Change one block in place.
  void encipher(uint8_t* block) const;
  void decipher(uint8_t* block) const;

 private:
  static constexpr int kRounds = 20;

  std::array<uint32_t, 2 * kRounds + 4> round_keys_;
};

}  // namespace ky_cipher
