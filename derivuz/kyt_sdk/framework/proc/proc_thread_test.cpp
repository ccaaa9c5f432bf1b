#include "derivuz/kyt_sdk/framework/proc/proc_thread.h"

#include <gtest/gtest.h>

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

}  // namespace
}  // namespace kyt_sdk_impl
