/*
 * Checks threads from creation to end: joining, exit codes, stack size, signals and failure to
 * start. Entries are plain function pointers, so their lambdas capture nothing and get their data
 * from statics or the argument.
 */
#include "commlib/qollib/os/thread/thread.h"

#include <errno.h>
#include <gtest/gtest.h>
#include <signal.h>
#include <unistd.h>

#include <atomic>
#include <future>
#include <latch>
#include <thread>

#include "testing/eventually.h"

namespace {

using namespace QOL_OS;

int32_t wait_for_latch(void* latch) {
  static_cast<std::latch*>(latch)->wait();
  return 0;
}

TEST(Thread, CanBeJoinedAgainAndAfterItsEnd) {
  static uint32_t seen_id = 0;
  const auto entry = [](void*) -> int32_t {
    seen_id = QOL_OS::pthread_self();
    pthread_exit(5);
  };
  Thread thread;
  ASSERT_EQ(pthread_create_simple(entry, nullptr, &thread), 0);
  // Two joins compete: one does the system's join, and the other finds the stored result.
  std::thread other([&] { EXPECT_EQ(pthread_join(thread), 0); });
  int32_t exit_code = 0;
  EXPECT_EQ(pthread_join(thread, &exit_code), 0);
  EXPECT_EQ(exit_code, 5);
  EXPECT_EQ(thread_id_value(thread), seen_id);
  other.join();
}

// One megabyte, four times the stack asked for below. The C library takes it from each thread's
// stack, so the thread could not run unless pthread_create() added that much.
thread_local volatile char kept_by_a_game[1 << 20];

TEST(Thread, HasTheStackThatWasAskedFor) {
  kept_by_a_game[0] = 1;
  const auto entry = [](void*) -> int32_t {
    // Uses 200 of the 256 KiB, which leaves room for the frames of the library.
    volatile char used[200 << 10];
    for (volatile char& byte : used) byte = 7;
    return used[0];
  };
  Thread thread;
  ASSERT_EQ(pthread_create_simple(entry, nullptr, &thread, 1, 256 << 10), 0);
  int32_t exit_code = 0;
  EXPECT_EQ(pthread_join(thread, &exit_code), 0);
  EXPECT_EQ(exit_code, 7);
}

TEST(Thread, RefusesToWaitForItself) {
  static Thread thread;
  // Holds the entry back until pthread_create() has stored the handle that the entry reads.
  std::latch created(1);
  const auto entry = [](void* created) -> int32_t {
    static_cast<std::latch*>(created)->wait();
    return pthread_join(thread);
  };
  ASSERT_EQ(pthread_create_simple(entry, &created, &thread), 0);
  created.count_down();
  int32_t exit_code = 0;
  EXPECT_EQ(pthread_join(thread, &exit_code), 0);
  // The refused join returned -1, which the entry passed on as its exit code.
  EXPECT_EQ(exit_code, -1);
}

TEST(Thread, ATryToJoinDoesNotWaitBehindAJoin) {
  std::latch may_end(1);
  Thread thread;
  ASSERT_EQ(pthread_create_simple(wait_for_latch, &may_end, &thread), 0);
  auto joined = std::async(std::launch::async, [&] { return pthread_join(thread); });
  // The timeout shows that the join is still waiting.
  EXPECT_EQ(joined.wait_for(std::chrono::milliseconds(100)), std::future_status::timeout);
  EXPECT_EQ(pthread_try_join(thread), -1);

  may_end.count_down();
  EXPECT_EQ(joined.get(), 0);
  EXPECT_EQ(pthread_try_join(thread), 0);
}

TEST(Thread, FreesItselfWhenNobodyJoins) {
  static std::atomic<bool> may_end;  // outlives the thread, whose end nobody awaits
  may_end = false;
  const auto entry = [](void*) {
    may_end.wait(false);
    return 0;
  };
  Thread thread;
  ASSERT_EQ(pthread_create_simple(entry, nullptr, &thread), 0);
  // Watches the shared state without keeping it alive. After the reset, only the thread's own
  // handle does that.
  const std::weak_ptr<StartedThread> left = thread;
  thread.reset();
  EXPECT_FALSE(left.expired()) << "it still runs";
  may_end = true;
  may_end.notify_one();
  EXPECT_TRUE(eventually([&] { return left.expired(); }));
}

TEST(Thread, LeavesSignalsToTheGame) {
  std::latch may_end(1);
  Thread thread;
  ASSERT_EQ(pthread_create_simple(wait_for_latch, &may_end, &thread), 0);

  sigset_t signals, before;
  sigemptyset(&signals);
  sigaddset(&signals, SIGUSR1);
  // Blocked only after the thread was created, so the thread can't have inherited this: its own
  // block must come from pthread_create().
  pthread_sigmask(SIG_BLOCK, &signals, &before);
  EXPECT_FALSE(sigismember(&before, SIGUSR1)) << "the creator goes on as it was";
  kill(getpid(), SIGUSR1);  // would end the process if the new thread took it
  const timespec patience{10, 0};
  // Both threads block the signal, so it stays pending until it is fetched here.
  EXPECT_EQ(sigtimedwait(&signals, nullptr, &patience), SIGUSR1);
  pthread_sigmask(SIG_SETMASK, &before, nullptr);
  may_end.count_down();
  pthread_join(thread);
}

TEST(Thread, TellsWhenItCannotBeCreated) {
  Thread thread;
  // 2^60 bytes is more than the address space holds, so the system must refuse.
  const uint64_t kTooLarge = uint64_t{1} << 60;
  EXPECT_EQ(pthread_create_simple([](void*) { return 0; }, nullptr, &thread, 1, kTooLarge), -1);
  EXPECT_NE(errno, 0);
  EXPECT_EQ(thread, nullptr);
}

}  // namespace
