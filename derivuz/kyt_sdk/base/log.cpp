#include "derivuz/kyt_sdk/base/log.h"

namespace kyt_sdk_impl {

int& LocalLogScope::depth() {
  thread_local int depth = 0;
  return depth;
}

}  // namespace kyt_sdk_impl
