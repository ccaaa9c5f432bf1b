/*
 * Starts tasks with svc() and with functions, and checks the results, the refused starts, and the
 * state after a join, a detach or an exception. Latches hold a thread back where a test needs it
 * to be still running.
 */
#include "commlib/qollib/thread/thread_task.h"

#include <gtest/gtest.h>

#include <latch>
#include <stdexcept>

#include "testing/eventually.h"

namespace {

class SevenTask : public Qol_Thread_Task {
 public:
  int32_t svc() override {
    // Read on the thread itself, to check that the id is already known when svc() begins.
    seen_thread_id_ = thread_id();
    return 7;
  }
  uint32_t seen_thread_id_ = 0;
};

TEST(ThreadTask, KeepsWhatItsThreadLeavesBehind) {
  SevenTask task;
  EXPECT_EQ(task.group_id(), -1);
  EXPECT_EQ(task.thread_id(), 0u);
  EXPECT_EQ(task.join_thread(), -1) << "none was started";

  uint32_t thread_id = 0;
  ASSERT_EQ(task.start_thread(3, &thread_id, 2, 1 << 20), 0);
  EXPECT_EQ(task.thread_id(), thread_id);
  EXPECT_EQ(task.join_thread(), 0);
  EXPECT_EQ(task.group_id(), 3);
  EXPECT_EQ(task.svc_result(), 7);
  EXPECT_NE(thread_id, 0u);
  EXPECT_EQ(task.seen_thread_id_, thread_id);
  EXPECT_EQ(task.thread_id(), 0u);
}

TEST(ThreadTask, CannotBeStartedWhileItRuns) {
  std::latch may_end(1);
  int runs = 0;
  Qol_Thread_Task task;
  ASSERT_EQ(task.start_thread([&] {
    may_end.wait();
    ++runs;
  }),
            0);
  // Refused starts must leave the running function and the group id alone. Had this function
  // replaced the first, `runs` would not be 1 after the join.
  EXPECT_EQ(task.start_thread([&] { runs += 100; }), -1);
  EXPECT_EQ(task.start_thread(5), -1);
  EXPECT_EQ(task.group_id(), -1);
  may_end.count_down();
  EXPECT_EQ(task.join_thread(), 0);
  EXPECT_EQ(runs, 1);

  EXPECT_EQ(task.start_thread([&] { ++runs; }), 0);
  EXPECT_EQ(task.join_thread(), 0);
  EXPECT_EQ(runs, 2);
}

TEST(ThreadTask, ADetachedThreadFreesItself) {
  static auto& task = *new Qol_Thread_Task;  // outlives the thread, whose end nobody awaits
  ASSERT_EQ(task.start_thread([] {}), 0);
  // A weak pointer watches the thread's shared state without keeping it alive.
  const std::weak_ptr<QOL_OS::StartedThread> left = task.thread();
  task.detach();
  EXPECT_TRUE(eventually([&] { return left.expired(); }));
}

TEST(ThreadTask, RefusesAnEmptyFunction) {
  Qol_Thread_Task task;
  EXPECT_EQ(task.start_thread(std::function<void()>()), -1);
  EXPECT_EQ(task.thread_id(), 0u);
}

TEST(ThreadTask, CanBeStartedAgainAfterAnException) {
  Qol_Thread_Task task;
  ASSERT_EQ(task.start_thread([] { throw std::runtime_error("no more"); }), 0);
  EXPECT_EQ(task.join_thread(), 0);
  // Works because run() clears running_ even when the function throws. This start has no function,
  // so the base class's svc() runs.
  EXPECT_EQ(task.start_thread(1), 0);
  EXPECT_EQ(task.join_thread(), 0);
}

}  // namespace
