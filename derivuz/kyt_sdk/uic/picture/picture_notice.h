// What the callback of the picture check's plugin gets.
#pragma once

#include <cstdint>

#include "include/kyt_sdk/picture_check.h"

namespace kyt_sdk_impl {

struct PictureNotice {
  enum Cause : uint32_t { kReply = 1, kTimeOut = 2 };

  Cause cause;
  KytSdkPictureCheckResult verdict;
};

}  // namespace kyt_sdk_impl
