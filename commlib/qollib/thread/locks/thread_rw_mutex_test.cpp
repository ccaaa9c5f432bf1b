/*
 * Tests who may hold a reader/writer mutex together, who waits for whom, and what happens when a
 * wait runs out. Operations run on other threads through elsewhere(), and await_writer() holds a
 * test back until its writer is really waiting. The typed tests cover both classes; those that
 * need a deadline use FullReaderWriter.
 */
#include "commlib/qollib/thread/locks/thread_rw_mutex.h"

#include <gtest/gtest.h>

#include <future>
#include <memory>
#include <thread>

#include "commlib/qollib/thread/locks/lock_guard.h"
#include "testing/log_lines.h"

namespace {

template <typename Mutex>
class ReaderWriter : public testing::Test {
 protected:
  template <typename Operation>
  static auto elsewhere(Operation operation) {
    // The caller must keep the future: the destructor of one from std::async waits for its thread,
    // so a dropped one would block right here.
    return std::async(std::launch::async, operation);
  }

  // Returns once the writer waits, which keeps new readers out, or has given up.
  void await_writer(const auto& writer) {
    // If a read lock can still be had, the writer isn't waiting yet, so it is given back and tried
    // again. The first test ends the loop if the writer is already through, since reading might
    // then work for ever.
    while (writer.wait_for(std::chrono::seconds(0)) != std::future_status::ready &&
           mutex_.try_lock_read()) {
      mutex_.unlock();
      std::this_thread::yield();
    }
  }

  Mutex mutex_;
};
using Mutexes = testing::Types<QOL_Thread_RW_Mutex, QOL_Thread_Light_RW_Mutex>;
TYPED_TEST_SUITE(ReaderWriter, Mutexes);

TYPED_TEST(ReaderWriter, ReadersShareAndWritersDoNot) {
  auto& mutex = this->mutex_;
  // Unlocks on the thread that locked, then yields true.
  const auto try_read = [&] { return mutex.try_lock_read() ? (mutex.unlock(), true) : false; };
  const auto try_write = [&] { return mutex.try_lock_write() ? (mutex.unlock(), true) : false; };
  {
    const QOL_Read_Guard guard(mutex);
    EXPECT_TRUE(this->elsewhere(try_read).get());
    EXPECT_FALSE(this->elsewhere(try_write).get());
  }
  {
    const QOL_Write_Guard guard(mutex);
    EXPECT_FALSE(this->elsewhere(try_read).get());
    EXPECT_FALSE(this->elsewhere(try_write).get());
  }
  EXPECT_TRUE(this->elsewhere(try_write).get());
}

TYPED_TEST(ReaderWriter, AThreadMayHoldTwoInDifferentModes) {
  TypeParam other;
  this->mutex_.lock_write();
  other.lock_read();
  // Unlocks in the order of locking, not in reverse. Each call must end the mode in which its own
  // mutex is held.
  this->mutex_.unlock();
  other.unlock();
  EXPECT_TRUE(this->mutex_.try_lock_write());
  EXPECT_TRUE(other.try_lock_write());
  this->mutex_.unlock();
  other.unlock();
}

TYPED_TEST(ReaderWriter, NewReadersWaitBehindAWriter) {
  auto& mutex = this->mutex_;
  bool written = false;
  mutex.lock_read();
  auto writer = this->elsewhere([&] {
    const QOL_Write_Guard guard(mutex);
    written = true;
  });
  this->await_writer(writer);
  // The writer already waits, so this reader must queue behind it and can only see `written` as
  // true.
  auto reader = this->elsewhere([&] {
    const QOL_Read_Guard guard(mutex);
    return written;
  });
  // The writer could not start before this, as the test itself was still reading.
  mutex.unlock();
  writer.get();
  EXPECT_TRUE(reader.get());
}

using FullReaderWriter = ReaderWriter<QOL_Thread_RW_Mutex>;

TEST_F(FullReaderWriter, AWriterThatGivesUpLetsTheReadersIn) {
  const QOL_Read_Guard held(mutex_);
  // The timeout must be long enough for await_writer() to find the writer waiting and for the
  // reader to queue behind it.
  auto writer = elsewhere([&] { return mutex_.relative_lock_write(QOL_Time_Value(0, 200000)); });
  await_writer(writer);
  auto reader = elsewhere([&] { const QOL_Read_Guard guard(mutex_); });
  EXPECT_FALSE(writer.get());
  // `held` is still locked, so this would hang if the writer's failed attempt went on keeping
  // readers out.
  reader.get();  // while the first reader still reads
}

TEST_F(FullReaderWriter, AReaderGivesUpAtTheDeadline) {
  const QOL_Write_Guard held(mutex_);
  const auto timed = [&] { return mutex_.relative_lock_read(QOL_Time_Value(0, 20000)); };
  EXPECT_FALSE(elsewhere(timed).get());
}

TEST_F(FullReaderWriter, TellsWhenItIsDestroyedInUse) {
  const LogLines log;
  auto doomed = std::make_unique<QOL_Thread_RW_Mutex>();
  doomed->lock_read();
  // Destroys the mutex while it is read-locked. A destructor can't return an error, so the log
  // line is the only sign.
  doomed.reset();
  ASSERT_EQ(log.lines().size(), 1u);
  EXPECT_NE(log.lines()[0].find("fail info:QOL_OS::pthread_rwlock_destroy,return 16,"),
            std::string::npos)
      << log.lines()[0];
}

}  // namespace
