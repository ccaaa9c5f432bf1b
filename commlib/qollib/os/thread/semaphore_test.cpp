/*
 * Checks the maximum, the error numbers and both ways to share a semaphore: by name and by mapped
 * memory.
 */
#include "commlib/qollib/os/thread/semaphore.h"

#include <errno.h>
#include <gtest/gtest.h>
#include <sys/mman.h>
#include <unistd.h>

#include <memory>

#include "commlib/qollib/os/time/clock.h"
#include "commlib/qollib/os/time/time_conversion.h"

namespace {

using namespace QOL_OS;

TEST(Semaphore, CountsUpToItsMaximum) {
  Semaphore semaphore;
  ASSERT_EQ(sem_init(&semaphore, false, 1, 3), 0);
  // 1 + 3 is above 3, so nothing is posted. The next call reaches exactly 3, which the three waits
  // then use up.
  EXPECT_EQ(sem_post_multiple(&semaphore, 3), -1);
  EXPECT_EQ(sem_post_multiple(&semaphore, 2), 0);
  EXPECT_EQ(sem_post(&semaphore), -1);
  for (int i = 0; i < 3; ++i) EXPECT_EQ(sem_wait(&semaphore), 0);

  EXPECT_EQ(sem_trywait(&semaphore), -1);
  EXPECT_EQ(errno, 11);
  // 20000 microseconds, so the wait ends after 20 ms.
  const QOL_Time_Value deadline = gettimeofday() + QOL_Time_Value(0, 20000);
  EXPECT_EQ(sem_timedwait(&semaphore, time_value_to_timespec(deadline)), -1);
  EXPECT_EQ(errno, 10060);
  sem_destroy(&semaphore);
}

TEST(Semaphore, IsSharedByItsName) {
  // The process number keeps parallel runs apart. The system's own sem_unlink() cleans up at the
  // end, since the library's always fails.
  const std::string name = "qollib_semaphore_test." + std::to_string(getpid());
  Semaphore* const first = sem_open(name.c_str(), 0, 0600, 1);
  Semaphore* const second = sem_open(name.c_str(), 0, 0600, 1);
  ASSERT_TRUE(first && second);
  // The second open found the semaphore and ignored its value 1, so there is a single count for
  // both handles.
  EXPECT_EQ(sem_trywait(first), 0);
  EXPECT_EQ(sem_trywait(second), -1);
  EXPECT_EQ(sem_close(first), 0);
  EXPECT_EQ(sem_close(second), 0);
  ::sem_unlink(("/" + name).c_str());
}

TEST(Semaphore, IsSharedWhereverAProcessHasItsMemory) {
  const int memory = memfd_create("semaphore", MFD_CLOEXEC);
  ASSERT_EQ(ftruncate(memory, sizeof(Semaphore)), 0);
  const auto map = [&] {
    return static_cast<Semaphore*>(
        mmap(nullptr, sizeof(Semaphore), PROT_READ | PROT_WRITE, MAP_SHARED, memory, 0));
  };
  Semaphore* const made = map();
  Semaphore* const used = map();
  // No constructor runs on mapped memory, so sem_init() has to set every field.
  ASSERT_EQ(sem_init(made, /*shared=*/true, 1), 0);
  munmap(made, sizeof(Semaphore));  // another process doesn't have it at this address
  // Works at the second address because native() takes the address of `unnamed` afresh, and no
  // pointer to it is stored.
  EXPECT_EQ(sem_trywait(used), 0);
  EXPECT_EQ(sem_trywait(used), -1);
  munmap(used, sizeof(Semaphore));
  close(memory);
}

}  // namespace
