#include "derivuz/kyt_sdk/framework/forked_child.h"

#include <atomic>

#include "commlib/qollib/log.h"
#include "commlib/qollib/os/process.h"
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
  static const int watching [[maybe_unused]] = QOL_OS::call_in_forked_children(begin_child);
}

bool is_here() { return here; }

}  // namespace kyt_sdk_impl::ForkedChild
