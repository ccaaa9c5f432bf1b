// MARS with a key of 16 bytes, as published by IBM in 1999 (with the second version of the
// key schedule).
#pragma once

#include <array>
#include <cstdint>

#include "commlib/cipher/block.h"

namespace ky_cipher {

class Mars {
 public:
  explicit Mars(const Key& key);

  // Change one block in place.
  void encipher(uint8_t* block) const;
  void decipher(uint8_t* block) const;

 private:
  std::array<uint32_t, 40> round_keys_;
};

}  // namespace ky_cipher
