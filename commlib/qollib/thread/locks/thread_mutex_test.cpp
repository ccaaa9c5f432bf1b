/*
 * Tests that the mutexes keep other threads out, count repeated locks and give up at a deadline.
 * Most checks go through elsewhere(), which tries an operation on a second thread, since the
 * holder of a recursive mutex would get it again and prove nothing.
 */
#include "commlib/qollib/thread/locks/thread_mutex.h"

#include <gtest/gtest.h>

#include <future>
#include <thread>

#include "commlib/qollib/thread/locks/lock_guard.h"
#include "testing/hand_moved_clock.h"
#include "testing/log_lines.h"

namespace {

const QOL_Time_Value kMoment(0, 20000);

// Returns whether another thread gets the mutex. That thread unlocks it again.
template <typename Operation>
bool elsewhere(QOL_Lock_Base& mutex, Operation operation) {
  // Without launch::async the operation could run on the calling thread, inside get().
  return std::async(std::launch::async,
                    [&] {
                      const bool taken = operation();
                      // The thread that took the mutex must also unlock it, as it ends right after
                      // this.
                      if (taken) mutex.unlock();
                      return taken;
                    })
      .get();
}

template <typename Mutex>
class RecursiveMutex : public testing::Test {};
using Mutexes = testing::Types<QOL_Thread_Light_Mutex, QOL_Thread_Recursive_Mutex>;
TYPED_TEST_SUITE(RecursiveMutex, Mutexes);

TYPED_TEST(RecursiveMutex, IsFreeAfterAsManyUnlocks) {
  TypeParam mutex;
  const auto try_lock = [&] { return mutex.try_lock(); };
  mutex.lock();
  // The mutex is now locked twice. After one unlock() it is still held once, so others stay out
  // until the second.
  EXPECT_TRUE(mutex.try_lock());
  mutex.unlock();
  EXPECT_FALSE(elsewhere(mutex, try_lock));
  mutex.unlock();
  EXPECT_TRUE(elsewhere(mutex, try_lock));
}

TEST(ThreadMutex, KeepsOthersOut) {
  QOL_Thread_Light_Mutex mutex;
  int count = 0;
  const auto add = [&] {
    for (int i = 0; i < 10000; ++i) {
      const QOL_Lock_Guard guard(mutex);
      // A plain int, so additions would get lost if the mutex let both threads in. Two threads
      // with 10000 rounds each make 20000.
      ++count;
    }
  };
  std::thread other(add);
  add();
  other.join();
  EXPECT_EQ(count, 20000);
}

TEST(ThreadMutex, GivesUpAtTheDeadline) {
  const LogLines log;
  QOL_Thread_NONR_Mutex plain;
  const QOL_Lock_Guard plain_guard(plain);
  EXPECT_FALSE(elsewhere(plain, [&] { return plain.try_lock(); }));
  // With a timeout of 0 the deadline is the present moment, so the call gives up without a log
  // line too.
  EXPECT_FALSE(elsewhere(plain, [&] { return plain.relative_lock(QOL_Time_Value(0)); }));
  EXPECT_FALSE(elsewhere(plain, [&] { return plain.relative_lock(kMoment); }));
  EXPECT_TRUE(log.lines().empty());

  QOL_Thread_Recursive_Mutex recursive;
  const QOL_Lock_Guard recursive_guard(recursive);
  // The same wait on the recursive mutex leaves one log line, since its systime_lock() treats a
  // timeout as a failure.
  EXPECT_FALSE(elsewhere(recursive, [&] { return recursive.relative_lock(kMoment); }));
  ASSERT_EQ(log.lines().size(), 1u);
  EXPECT_NE(log.lines()[0].find("function:QOL_Thread_Recursive_Mutex::systime_lock,fail info:"
                                "QOL_OS::pthread_mutex_timedlock,return 10060,"),
            std::string::npos)
      << log.lines()[0];
}

TEST(ThreadMutex, WaitsForTheTimeThatWasLeftWhateverTheWallClockDoes) {
  HandMovedClock clock;  // stands still
  QOL_Thread_NONR_Mutex mutex;
  const QOL_Lock_Guard guard(mutex);
  const auto start = std::chrono::steady_clock::now();
  // The wall clock never reaches this deadline, so the wait must go by the time that was left when
  // it began. steady_clock shows that it didn't end early either.
  EXPECT_FALSE(elsewhere(mutex, [&] { return mutex.systime_lock(clock.wall() + kMoment); }));
  EXPECT_GE(std::chrono::steady_clock::now() - start, kMoment.duration());
}

TEST(ThreadMutex, ReportsSuccessForWhatALockDoesNotHave) {
  QOL_Null_Mutex null;
  EXPECT_TRUE(null.try_lock() && null.relative_lock(kMoment) && null.try_lock_write());

  QOL_Thread_Light_Mutex light;
  const QOL_Lock_Guard guard(light);
  // The light mutex inherits systime_lock() from QOL_Lock_Base, so this returns true although the
  // mutex is held. elsewhere() would then unlock a mutex that its thread never locked, so the test
  // calls std::async itself.
  const auto timed = [&] { return light.relative_lock(kMoment); };
  EXPECT_TRUE(std::async(std::launch::async, timed).get());
}

}  // namespace
