// The start of the library starts this thread, and the release ends it: one at a time (life.cpp).
// The release may be called by a callback on this very thread, which can't wait for its own end.
// The thread then ends when the callback has returned, and the next release joins it.
#include "derivuz/kyt_sdk/framework/proc/proc_thread.h"

#include <algorithm>

#include "commlib/qollib/os/time/clock.h"
#include "derivuz/kyt_sdk/base/log/log.h"
#include "derivuz/kyt_sdk/base/process/thread_start.h"
#include "derivuz/kyt_sdk/base/sdk_state.h"
#include "derivuz/kyt_sdk/base/settings/configuration.h"
#include "derivuz/kyt_sdk/framework/proc/proc_loop.h"

namespace kyt_sdk_impl {
namespace {

// The setting is read once. Later changes have no effect.
std::chrono::microseconds proc_period() {
  using namespace std::chrono;
  static const microseconds period = [] {
    const FrameworkProcInterval interval = KytSdkFramework::get_framework_proc_interval();
    const auto time = seconds(interval.second_) + microseconds(interval.microsecond_);
    return std::clamp<microseconds>(time, milliseconds(1), seconds(1));
  }();
  return period;
}

}  // namespace

KytSdkFrameworkProcTask& KytSdkFrameworkProcTask::instance() {
  static auto* const task = new KytSdkFrameworkProcTask;  // never destroyed: it outlives its thread
  return *task;
}

int32_t KytSdkFrameworkProcTask::start_thread() {
  constexpr int32_t kThreadGroup = 20190103;  // has no effect (thread_start.h)
  constexpr uint64_t kStack = 10 << 20;
  const std::lock_guard guard(mutex_);
  if (!may_run_) {
    may_run_ = true;
    const int32_t result = KytSdkProcessUtility::activate_adapt_thread_stack(
        this, kThreadGroup, &started_thread_, kStack);
    if (result != 0) {
      may_run_ = false;
      SDK_LOG(kLogError, "start framework on_server_msg thread fail, ret=%d", result);
      return -1;
    }
  }
  SDK_LOG(kLogInfo, "framework on_server_msg thread started");
  return 0;
}

uint32_t KytSdkFrameworkProcTask::tell_to_end() {
  const std::lock_guard guard(mutex_);
  may_run_ = false;
  told_to_end_.notify_all();
  return started_thread_ == QOL_OS::pthread_self() ? 0 : started_thread_;
}

// After a join here, fini() may join the thread again: its handle allows that (thread.h).
bool KytSdkFrameworkProcTask::try_to_end() {
  return tell_to_end() == 0 || QOL_OS::pthread_try_join(thread()) == 0;
}

int32_t KytSdkFrameworkProcTask::fini() {
  const uint32_t id = tell_to_end();
  if (id == 0) return 0;
  SDK_LOG(kLogInfo, "try to join thread: %u", id);
  if (const int32_t result = join_thread(); result != 0) {
    SDK_LOG(kLogError, "pthread join error, ret=%d", result);
    return -1;
  }
  started_thread_ = 0;
  SDK_LOG(kLogInfo, "framework on_server_msg thread stoped");
  return 0;
}

bool KytSdkFrameworkProcTask::wait_for(std::chrono::microseconds time) {
  std::unique_lock lock(mutex_);
  told_to_end_.wait_for(lock, time, [this] { return !may_run_; });
  return may_run_;
}

int32_t KytSdkFrameworkProcTask::svc() {
  QOL_OS::take_collectors_signals();
  KytSdkFramework::mark_own_thread();
  SDK_LOG(kLogInfo, "framework proc thread started");
  std::chrono::microseconds rest(0);
  while (wait_for(rest)) {
    const QOL_Time_Value start = QOL_OS::get_uptime();
    if (KytSdkFramework::if_init_succ()) KytSdkFramework::proc_with_lock();
    const auto elapsed = (QOL_OS::get_uptime() - start).duration();
    rest = std::max(proc_period() - elapsed, std::chrono::microseconds(0));
  }
  SDK_LOG(kLogInfo, "proc task stop, thread id: %u", thread_id());
  return 0;
}

}  // namespace kyt_sdk_impl
