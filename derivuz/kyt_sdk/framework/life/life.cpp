// Any thread may start the library or release it, several at once, and the process may end
// meanwhile. The mutex lets one of them in at a time. Two things happen outside of it. A release
// clears if_init_succ() first, so nothing new begins while it waits for its turn. And a callback
// never waits for a release that has the mutex, since that waits for the callback.
#include "derivuz/kyt_sdk/framework/life/life.h"

#include <atomic>
#include <chrono>
#include <cstdlib>
#include <mutex>
#include <thread>

#include "commlib/qollib/os/thread/interruption.h"
#include "derivuz/kyt_sdk/base/log/log.h"
#include "derivuz/kyt_sdk/base/process/forked_child.h"
#include "derivuz/kyt_sdk/base/process/guarded.h"
#include "derivuz/kyt_sdk/base/result_code.h"
#include "derivuz/kyt_sdk/base/sdk_state.h"
#include "derivuz/kyt_sdk/framework/kytsdk_so/processing_module.h"
#include "derivuz/kyt_sdk/framework/life/child_threads.h"
#include "derivuz/kyt_sdk/framework/life/init_record.h"
#include "derivuz/kyt_sdk/framework/plugin/plugin_mgr.h"
#include "derivuz/kyt_sdk/framework/proc/proc_pass.h"
#include "derivuz/kyt_sdk/link/address/environment.h"

namespace kyt_sdk_impl {
namespace KytSdkFramework {
namespace {

// Held to start and to release.
std::mutex init_mutex;
enum { kNeverRan, kRuns, kReleased } state = kNeverRan;

std::atomic<bool> process_ends{false};  // and nothing starts any more

// A start that is under way need not find its backend any more.
std::atomic<bool> release_waits{false};

// Whether who holds the mutex waits for running callbacks.
std::atomic<bool> releasing{false};

// Not locked when the caller is a callback and another thread releases the library: the two would
// wait for each other.
std::unique_lock<std::mutex> lock_life() {
  if (!ProcPass::runs_here()) return std::unique_lock(init_mutex);
  std::unique_lock lock(init_mutex, std::defer_lock);
  while (!lock.try_lock() && !releasing)  // another thread starts it
    std::this_thread::sleep_for(std::chrono::milliseconds(1));
  return lock;
}

template <class Condition>
bool within_a_second(Condition happened) {
  const auto deadline = std::chrono::steady_clock::now() + std::chrono::seconds(1);
  while (!happened()) {
    if (std::chrono::steady_clock::now() >= deadline) return false;
    std::this_thread::sleep_for(std::chrono::microseconds(200));
  }
  return true;
}

// But for the caller, who may be one.
bool callbacks_have_ended() {
  return try_to_stop_proc_thread() && (ProcPass::runs_here() || ProcPass().begun());
}

// None begins while the result lives.
ProcPass wait_for_callbacks() {
  // One that never returns keeps the game from ending, and nobody would know why.
  if (!within_a_second(callbacks_have_ended))
    SDK_LOG(kLogError, "the release waits for a callback that still runs");
  stop_proc_thread();
  return ProcPass(ProcPass::kWait);  // for the game's own pass, perhaps
}

void stop() {
  {
    const ProcPass no_other = wait_for_callbacks();
    KytSdkPluginMgr::instance().stop();
    KytSdkPluginMgr::instance().finish();
    KytSdkSoMgr::finish();  // while what they send can still leave
  }
  stop_background_threads();
}

// Whether a release would wait for nobody. Once it is so, it stays so: nothing starts any more.
bool can_release_at_once() {
  const std::unique_lock lock(init_mutex, std::try_to_lock);
  if (!lock) return false;
  set_init_succ(false);  // an init may have ended just now
  return state == kNeverRan || callbacks_have_ended();
}

bool release_without_hanging() {
  process_ends = true;
  set_init_succ(false);
  if (within_a_second(can_release_at_once)) {
    fini();
    return true;
  }
  SDK_LOG(kLogError, "the process ends while a callback runs: the plugins are not stopped");
  // A start that is still under way is left alone too: it may be making these threads.
  const std::unique_lock lock(init_mutex, std::try_to_lock);
  if (lock || releasing) stop_background_threads();
  return false;
}

// The threads and plugins are gone for good. A game that overlooks the answer is not protected: its
// log and the record say why.
int32_t refuse_to_start_again() {
  SDK_LOG(kLogError, "Only once initialization is allowed");
  guarded([] { dump_important_init_info(kNeverInitialised); });
  return kNeverInitialised;
}

// Called after the start. The libraries that our threads use have asked for the same by then, and
// who asks last comes first: so the threads end before those clean up.
void ask_for_release_at_exit() {
  static bool asked = false;
  if (!asked) asked = std::atexit([] { release_at_exit(); }) == 0;
}

}  // namespace

int32_t init(InitArguments arguments) {
  if (if_init_succ()) return 0;
  const auto lock = lock_life();
  if (!lock || process_ends) return kNeverInitialised;
  if (state == kRuns) return 0;  // another thread has started it, or is about to release it
  if (state == kReleased) return refuse_to_start_again();
  if (!ForkedChild::watch()) return -1;
  KytSdkSoMgr::at_exit_release_first(release_at_exit);
  // What is not found by then, the configuration thread looks for.
  const QOL_OS::InterruptibleScope until_process_ends(process_ends);
  const QOL_OS::InterruptibleScope bounded(release_waits, std::chrono::seconds(8));
  const int32_t result = guarded([&] { return inner_init(arguments); }, -1);
  if (result == 0 || result == kBackendUnreachable) state = kRuns;
  guarded([&] { dump_important_init_info(result); });
  ask_for_release_at_exit();
  if (state == kNeverRan) {
    // No thread is left behind. The modules go first: what they have started may still send.
    guarded(KytSdkSoMgr::unload_all);
    guarded(take_child_threads_back);
    ForkedChild::stop_watching();
  }
  return result;
}

bool release_at_exit() {
  // While a thread is in here, the game may call exit() once more: in a signal handler on that
  // thread, or in a child that another thread forks. Such a call would wait for `released` for
  // ever, since the thread that sets it is held up by the handler, or doesn't exist in the child.
  static thread_local bool runs_here = false;
  if (runs_here || ForkedChild::is_here()) return false;
  runs_here = true;
  static const bool released = guarded(release_without_hanging, false);
  runs_here = false;
  return released;
}

bool process_is_ending() { return process_ends; }

int32_t vaj_init(const char* library_folder, uint32_t area, InitArguments arguments) {
  if (!library_folder) {
    SDK_LOG(kLogError, "yuf sdk lib dir is NULL");
    return kInvalidInitArgument;
  }
  set_yuf_sdk_lib_dir(library_folder);
  set_vaj_area_type(area);
  return init(arguments);
}

int32_t fini(int32_t) {
  if (ForkedChild::is_here()) return 0;
  const bool was_running = set_init_succ(false);  // from here on, nobody begins anything
  SDK_LOG(kLogInfo, "try to exist, is_init_succ_: %d", was_running);
  release_waits = true;
  const auto lock = lock_life();
  release_waits = false;
  if (!lock) return 0;  // the other thread goes on when this callback has returned
  releasing = true;
  set_init_succ(false);  // an init that ran meanwhile is released as well
  if (state == kRuns) {
    state = kReleased;
    stop();
  } else if (state == kReleased) {
    wait_for_callbacks();  // one may have released the library, and still run
  }
  releasing = false;
  SDK_LOG(kLogInfo, "succ to exit");
  return 0;
}

}  // namespace KytSdkFramework

namespace {

// Never 0, whatever the game has passed.
int32_t refusal_of(int32_t value, uint32_t offset) {
  const auto sum = static_cast<int32_t>(static_cast<uint32_t>(value) + offset);
  return sum != 0 ? sum : -1;
}

}  // namespace

int32_t KytSdkFrameworkHelper::check_valid_network_type(int32_t value, int32_t* valid) {
  if (value != 0 && value != 1) return refusal_of(value, 1000000);
  *valid = value;
  return 0;
}

int32_t KytSdkFrameworkHelper::check_valid_backend_env_type(int32_t value, int32_t* valid) {
  if (value != 0 && value != kTestEnvironment && value != kProductEnvironment)
    return refusal_of(value, 10000000);
  *valid = value;
  return 0;
}

}  // namespace kyt_sdk_impl
