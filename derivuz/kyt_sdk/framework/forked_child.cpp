#include "derivuz/kyt_sdk/framework/forked_child.h"

#include <pthread.h>

#include <atomic>

#include "commlib/qollib/log.h"
#include "derivuz/kyt_sdk/base/sdk_state.h"

namespace kyt_sdk_impl::ForkedChild {
namespace {

std::atomic<bool> here{false};

void begin_child() {
  here = true;
  KytSdkFramework::set_init_succ(false);
  QOL_LIB::set_log_sink(nullptr, QOL_LIB::kLogOff);  // another thread may have held its lock
}

}  // namespace

void watch() {
  static const int watching [[maybe_unused]] = pthread_atfork(nullptr, nullptr, begin_child);
}

bool is_here() { return here; }

}  // namespace kyt_sdk_impl::ForkedChild
