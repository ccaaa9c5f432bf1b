#include "derivuz/kyt_sdk/base/process/forked_child.h"

#include <atomic>

#include "commlib/qollib/log.h"
#include "commlib/qollib/os/process.h"
#include "derivuz/kyt_sdk/base/sdk_state.h"

namespace kyt_sdk_impl::ForkedChild {
namespace {

std::atomic<bool> watching{false};
std::atomic<bool> here{false};

void begin_child() {
  if (!watching) return;
  here = true;
  KytSdkFramework::set_init_succ(false);
  // A thread that doesn't exist here may have held the log's lock during the fork.
  QOL_LIB::set_log_sink(nullptr, QOL_LIB::kLogOff);
}

}  // namespace

bool watch() {
  static bool called_in_children = false;
  if (!called_in_children) called_in_children = QOL_OS::call_in_forked_children(begin_child) == 0;
  return watching = called_in_children;
}

void stop_watching() { watching = false; }

bool is_here() { return here; }

}  // namespace kyt_sdk_impl::ForkedChild
