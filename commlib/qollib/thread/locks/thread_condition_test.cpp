/*
 * Runs each test with both mutex types. One test wakes several sleeping threads with a broadcast,
 * the other lets a timed wait run out and checks that it returns with the mutex locked and nothing
 * logged.
 */
#include "commlib/qollib/thread/locks/thread_condition.h"

#include <gtest/gtest.h>

#include <thread>
#include <vector>

#include "commlib/qollib/thread/locks/lock_guard.h"
#include "testing/log_lines.h"

namespace {

template <typename Mutex>
class ThreadCondition : public testing::Test {
 protected:
  const LogLines log_;
  Mutex mutex_;
  QOL_Thread_Condition<Mutex> condition_;
};
using Mutexes = testing::Types<QOL_Thread_Light_Mutex, QOL_Thread_Recursive_Mutex>;
TYPED_TEST_SUITE(ThreadCondition, Mutexes);

TYPED_TEST(ThreadCondition, BroadcastWakesAllThatWait) {
  constexpr int kThreads = 3;
  int waiting = 0;
  bool go = false;
  std::vector<std::thread> threads;
  for (int i = 0; i < kThreads; ++i) {
    threads.emplace_back([&] {
      const QOL_Lock_Guard guard(this->mutex_);
      ++waiting;
      while (!go) this->condition_.wait(this->mutex_);
    });
  }
  while (!go) {
    // The guard lasts for one round only, so that the threads can lock the mutex in between and
    // count themselves.
    const QOL_Lock_Guard guard(this->mutex_);
    go = waiting == kThreads;  // all of them sleep: otherwise one would hold the mutex
  }
  // `go` was set under the mutex, so no thread can miss it between its test and its sleep.
  EXPECT_EQ(this->condition_.broadcast(), 0);
  for (auto& thread : threads) thread.join();
}

TYPED_TEST(ThreadCondition, ATimedWaitEndsWithTheMutexHeld) {
  EXPECT_EQ(this->condition_.signal(), 0) << "nobody waits";

  const QOL_Time_Value timeout(0, 20000);
  const auto start = std::chrono::steady_clock::now();
  const QOL_Lock_Guard guard(this->mutex_);
  // Nobody signals any more, so the wait runs out, which still returns true.
  EXPECT_TRUE(this->condition_.relative_wait(this->mutex_, timeout));
  EXPECT_GE(std::chrono::steady_clock::now() - start, timeout.duration());
  // Another thread must try: both mutexes are recursive, so this thread would get the lock again.
  std::thread([&] { EXPECT_FALSE(this->mutex_.try_lock()); }).join();
  EXPECT_TRUE(this->log_.lines().empty());
}

}  // namespace
