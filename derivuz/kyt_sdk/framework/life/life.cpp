// Any thread may start or release the library at any time, also while the process ends. The mutex
// lets one thread at a time do so. Two rules go with it:
//
// - A release clears if_init_succ() before it locks the mutex. Otherwise new calls and callbacks
//   could begin while it waits for the mutex.
// - While another thread releases the library, neither a callback nor a start waits for the mutex.
//   That release waits for callbacks to return: the callback would wait for itself, and the start
//   for as long as a callback hangs.
#include "derivuz/kyt_sdk/framework/life/life.h"

#include <atomic>
#include <chrono>
#include <cstdlib>
#include <mutex>
#include <thread>

#include "commlib/qollib/os/thread/cancellation.h"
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

std::mutex life_mutex;                                   // held during a start or a release
enum { kNeverRan, kRuns, kReleased } state = kNeverRan;  // guarded by life_mutex

std::atomic<bool> process_ends{false};   // from then on, no start succeeds
std::atomic<bool> release_waits{false};  // a start then gives up looking for its backend
std::atomic<bool> releasing{false};      // a thread releases the library, or was cancelled there

// Returns without the lock if another thread releases the library.
std::unique_lock<std::mutex> lock_unless_releasing() {
  std::unique_lock lock(life_mutex, std::defer_lock);
  while (!lock.try_lock() && !releasing)  // a start holds the mutex, and ends soon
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

// The game's callbacks run in passes. The caller's own pass doesn't count: a callback may release
// the library.
bool other_passes_have_ended() {
  const auto can_begin_a_pass = [] { return ProcPass().begun(); };
  return try_to_stop_proc_thread() && (ProcPass::runs_here() || can_begin_a_pass());
}

// Waits for the callbacks on other threads. No new one begins as long as the returned pass exists.
ProcPass wait_for_callbacks() {
  // A callback that never returns keeps the game from ending. This line tells the operator why.
  if (!within_a_second(other_passes_have_ended))
    SDK_LOG(kLogError, "the release waits for a callback that still runs");
  while (!other_passes_have_ended()) {
    const QOL_OS::AllowedCancellation allowed;  // that callback may never return
    std::this_thread::sleep_for(std::chrono::milliseconds(1));
  }
  stop_proc_thread();
  return ProcPass(ProcPass::kWait);  // the game may be driving a pass on a thread of its own
}

void stop() {
  {
    const ProcPass no_other_pass = wait_for_callbacks();
    state = kReleased;  // not earlier: the game may cancel a thread that waits, and release again
    KytSdkPluginMgr::instance().stop();
    KytSdkPluginMgr::instance().finish();
    KytSdkSoMgr::finish();  // before the link ends: modules may still send in their fini()
  }
  stop_background_threads();
}

// Whether fini() can release the library without waiting for another thread. Once this is true, it
// stays true, since nothing starts any more.
bool can_release_at_once() {
  const std::unique_lock lock(life_mutex, std::try_to_lock);
  if (!lock) return false;
  set_init_succ(false);  // a start may have ended just now, and set it
  return state == kNeverRan || other_passes_have_ended();
}

bool release_without_hanging() {
  process_ends = true;
  set_init_succ(false);
  if (within_a_second(can_release_at_once)) {
    fini();
    return true;
  }
  SDK_LOG(kLogError, "the process ends while a callback runs: the plugins are not stopped");
  // If a start holds the mutex, it may be creating the threads at this moment: they are left alone.
  const std::unique_lock lock(life_mutex, std::try_to_lock);
  if (lock || releasing) stop_background_threads();
  return false;
}

// The release has ended the threads and plugins for good. A game that ignores the returned code
// runs without protection, so the log and the init record tell the operator why.
int32_t refuse_to_start_again() {
  SDK_LOG(kLogError, "Only once initialization is allowed");
  guarded([] { dump_important_init_info(kNeverInitialised); });
  return kNeverInitialised;
}

// To be called after the start. exit() calls first what was registered last. The libraries that our
// threads use register their clean-up during the start: so our threads end before that clean-up.
void register_release_at_exit() {
  static bool registered = false;
  if (!registered) registered = std::atexit([] { release_at_exit(); }) == 0;
}

}  // namespace

int32_t init(InitArguments arguments) {
  if (if_init_succ()) return 0;
  const auto lock = lock_unless_releasing();
  if (process_ends) return kNeverInitialised;
  if (!lock || releasing || state == kReleased) return refuse_to_start_again();
  if (state == kRuns) return 0;  // another thread has started the library, or waits to release it
  if (!ForkedChild::watch()) return -1;
  KytSdkSoMgr::at_exit_release_first(release_at_exit);
  // The search for the backend ends when the process ends, when a release waits, or after eight
  // seconds. The configuration thread goes on with it later.
  const QOL_OS::InterruptibleScope until_process_ends(process_ends);
  const QOL_OS::InterruptibleScope until_release_waits(release_waits, std::chrono::seconds(8));
  const int32_t result = guarded([&] { return inner_init(arguments); }, -1);
  if (result == 0 || result == kBackendUnreachable) state = kRuns;
  guarded([&] { dump_important_init_info(result); });
  register_release_at_exit();
  if (state == kNeverRan) {
    // A start that failed leaves no thread behind. The modules end first: until then, their threads
    // may send, which needs the link.
    guarded(KytSdkSoMgr::unload_all);
    guarded(take_child_threads_back);
    ForkedChild::stop_watching();
  }
  return result;
}

bool release_at_exit() {
  // While a thread is in here, the game may call exit() once more: in a signal handler on that
  // thread, or in a child that another thread forks. That call would wait for `released` for ever,
  // since the thread that sets it is held up by the handler, or doesn't exist in the child.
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
  const bool was_running = set_init_succ(false);
  SDK_LOG(kLogInfo, "try to exist, is_init_succ_: %d", was_running);
  release_waits = true;
  const auto lock = ProcPass::runs_here() ? lock_unless_releasing() : std::unique_lock(life_mutex);
  release_waits = false;
  if (!lock) return 0;  // the thread that releases the library waits for this callback to return
  releasing = state != kNeverRan;  // if the library never ran, another thread may start it
  set_init_succ(false);            // a start that has ended meanwhile has set it
  if (state == kRuns) {
    stop();
  } else if (state == kReleased) {
    wait_for_callbacks();  // the callback that has released the library may still run
  }
  releasing = false;
  SDK_LOG(kLogInfo, "succ to exit");
  return 0;
}

}  // namespace KytSdkFramework

namespace {

// The number that tells the game which value was wrong. It is never 0, which would mean success,
// though the sum may wrap around.
int32_t refusal_of(int32_t value, uint32_t offset) {
  const auto sum = static_cast<int32_t>(static_cast<uint32_t>(value) + offset);
  return sum != 0 ? sum : -1;
}

}  // namespace

int32_t KytSdkFrameworkHelper::check_valid_network_type(int32_t value, int32_t* valid) {
  if (value != kDataCentreNetwork && value != kOtherNetwork) return refusal_of(value, 1000000);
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
