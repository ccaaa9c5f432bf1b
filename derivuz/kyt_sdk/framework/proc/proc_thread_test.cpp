#include "derivuz/kyt_sdk/framework/proc/proc_thread.h"

#include <gtest/gtest.h>
#include <signal.h>
#include <unistd.h>

#include <atomic>
#include <chrono>

#include "derivuz/kyt_sdk/base/sdk_state.h"
#include "derivuz/kyt_sdk/base/settings/configuration.h"
#include "derivuz/kyt_sdk/framework/proc/proc_loop.h"
#include "derivuz/kyt_sdk/link/pipe/pipes.h"
#include "testing/eventually.h"
#include "testing/files/temp_root.h"
#include "testing/process/fresh_process.h"

namespace kyt_sdk_impl {
namespace {

using std::chrono::milliseconds;
using std::chrono::steady_clock;

TEST(ProcThread, NeitherSpinsNorFallsAsleepWhateverTheSettingSays) {
  struct Case {
    const char* behaviour;
    int32_t seconds, microseconds;  // the setting
    int passes;
    milliseconds take_at_least;
  };
  const Case kCases[] = {
      {"20 milliseconds", 0, 20000, 5, milliseconds(75)},
      {"no time", 0, 0, 100, milliseconds(90)},
      {"less than none", -1, 5000, 100, milliseconds(90)},
      {"68 years", INT32_MAX, INT32_MAX, 2, milliseconds(900)},
  };
  for (const Case& c : kCases) {
    SCOPED_TRACE(c.behaviour);
    in_fresh_process([&c] {  // since the setting is read once in a process
      const TempRoot root;
      const auto settings = default_config();
      auto& interval = settings->base_config_.framework_proc_interval_;
      interval.second_ = c.seconds;
      interval.microsecond_ = c.microseconds;
      set_config(settings);
      KytSdkBusMgr::instance().init();
      KytSdkFramework::set_init_succ(true);

      static std::atomic<int> left;
      static steady_clock::time_point end;
      left = c.passes;
      KytSdkFramework::set_user_status_check([] {  // each pass calls this
        if (left == 1) end = steady_clock::now();
        --left;
      });
      auto& thread = KytSdkFrameworkProcTask::instance();
      const auto start = steady_clock::now();
      EXPECT_EQ(thread.start_thread(), 0);
      EXPECT_TRUE(eventually([] { return left <= 0; }));
      EXPECT_EQ(thread.fini(), 0);
      EXPECT_GE(end - start, c.take_at_least);
    });
  }
}

// Each of these handlers blocks all signals, as those of garbage collectors do.
void expect_to_take_sigpwr(bool takes, std::initializer_list<int> handled) {
  in_fresh_process([&] {
    static std::atomic<pid_t> stopped;
    struct sigaction action {};
    action.sa_handler = [](int) { _exit(1); };  // only for the game's own threads
    ASSERT_EQ(sigaction(SIGRTMIN + 1, &action, nullptr), 0);
    sigfillset(&action.sa_mask);
    action.sa_handler = SIG_IGN;  // as some engines do with the signals that they don't use
    ASSERT_EQ(sigaction(SIGXCPU, &action, nullptr), 0);
    action.sa_handler = [](int) { stopped = gettid(); };
    for (const int signal : handled) ASSERT_EQ(sigaction(signal, &action, nullptr), 0);
    auto& thread = KytSdkFrameworkProcTask::instance();
    ASSERT_EQ(thread.start_thread(), 0);
    const auto id = static_cast<pid_t>(thread.thread_id());
    // The game may read this signal by signalfd(). Nobody handles it, so it would end the process.
    EXPECT_EQ(tgkill(getpid(), id, SIGRTMIN), 0);
    EXPECT_EQ(tgkill(getpid(), id, SIGRTMIN + 1), 0);
    EXPECT_EQ(tgkill(getpid(), id, SIGPWR), 0);
    EXPECT_TRUE(!takes || eventually([id] { return stopped == id; }));
    EXPECT_EQ(thread.fini(), 0);
    EXPECT_EQ(stopped != 0, takes);
  });
}

TEST(ProcThread, TakesTheSignalsByWhichAGarbageCollectorStopsIt) {
  expect_to_take_sigpwr(true, {SIGPWR, SIGXCPU});
}

TEST(ProcThread, LeavesToTheGameASignalForWhichItWaits) { expect_to_take_sigpwr(false, {SIGPWR}); }

}  // namespace
}  // namespace kyt_sdk_impl
