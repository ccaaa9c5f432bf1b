// The 512 constants of MARS.
#pragma once

#include <cstdint>

namespace ky_cipher {

extern const uint32_t kMarsSbox[512];

}  // namespace ky_cipher
