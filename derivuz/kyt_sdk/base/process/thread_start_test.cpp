/*
 * Checks which stack sizes are tried, and in which order, by reading them from the error lines of
 * failed starts. A task that is already running supplies the failures.
 */
#include "derivuz/kyt_sdk/base/process/thread_start.h"

#include <gtest/gtest.h>

#include "testing/log_lines.h"

namespace kyt_sdk_impl {
namespace {

constexpr uint64_t kMiB = 1 << 20;

struct Case {
  uint64_t first;
  std::vector<uint64_t> tried;
};

// Its thread runs until `done` is set, which keeps the task in the running state for the whole
// test.
class WaitingTask : public Qol_Thread_Task {
 public:
  int32_t svc() override {
    while (!done) yield();
    return 0;
  }
  std::atomic<bool> done{false};
};

TEST(ThreadStart, TriesLargerStacksUpToTheMaximum) {
  WaitingTask task;
  uint32_t thread_id = 0;
  ASSERT_EQ(KytSdkProcessUtility::activate_adapt_thread_stack(&task, 7, &thread_id, kMiB), 0);
  EXPECT_NE(thread_id, 0u);

  // The task runs already, so each further try to start it fails, whatever the stack.
  const Case cases[] = {
      {kMiB, {kMiB, 2 * kMiB, 4 * kMiB}},
      {1000, {1000, kMiB, 2 * kMiB, 4 * kMiB}},
      {10 * kMiB, {10 * kMiB}},
  };
  for (const Case& c : cases) {
    const LogLines log(QOL_LIB::kLogError);
    EXPECT_EQ(KytSdkProcessUtility::activate_adapt_thread_stack(&task, 7, &thread_id, c.first), -1);
    const std::vector<std::string> lines = log.lines();
    // Each size in `tried` gives one line, and the last try with the maximum gives one more.
    ASSERT_EQ(lines.size(), c.tried.size() + 1) << c.first;
    for (size_t i = 0; i < c.tried.size(); ++i) {
      EXPECT_TRUE(lines[i].ends_with(", stacksize=" + std::to_string(c.tried[i]))) << lines[i];
    }
    EXPECT_NE(lines.back().find(", stacksize_max=8388608, "), std::string::npos) << lines.back();
  }
  // The thread uses `task`, so it must have ended before the test returns and `task` is destroyed.
  task.done = true;
  task.join_thread();
}

}  // namespace
}  // namespace kyt_sdk_impl
