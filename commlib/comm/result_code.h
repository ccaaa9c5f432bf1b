// What the framework's operations answer besides 0.
#pragma once

#include <cstdint>

namespace comm {

enum ResultCode : int32_t {
  kTooLong = 5023,  // data, or a frame
  kNoFileName = 5026,
  kAccountLengthInvalid = 5050,
  kMissingArgument = 5176,
};

}  // namespace comm
