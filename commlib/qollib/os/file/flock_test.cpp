/*
 * Two handles from separate open() calls act as rival lock holders within one process, which works
 * because both families of locks belong to the open file and not to the process.
 */
#include "commlib/qollib/os/file/flock.h"

#include <errno.h>
#include <gtest/gtest.h>

#include "commlib/qollib/os/file/file.h"
#include "testing/files/temp_root.h"

namespace {

class Flock : public testing::Test {
 protected:
  ~Flock() override {
    QOL_OS::close(first_);
    QOL_OS::close(second_);
  }

  const TempRoot root_;
  // Members are initialized in this order: the root, then the handle that creates the file, then
  // the one that expects it.
  const int first_ = QOL_OS::open("C:\\file", O_RDWR | O_CREAT);
  const int second_ = QOL_OS::open("C:\\file", O_RDWR);
};

TEST_F(Flock, TakesTheSharedLockWhenBothAreAsked) {
  EXPECT_EQ(QOL_OS::flock(first_, LOCK_SH | LOCK_EX), 0);
  EXPECT_EQ(QOL_OS::flock(second_, LOCK_SH | LOCK_NB), 0);
  EXPECT_EQ(QOL_OS::flock(first_, LOCK_NB), -1);
  EXPECT_EQ(errno, 22);
}

TEST_F(Flock, LocksRangesApart) {
  EXPECT_EQ(QOL_OS::flock_wrlock(first_, SEEK_SET, 0, 10), 0);
  // The first lock covers bytes 0 to 9 and this one everything from 10 on, so byte 9 is the first
  // to clash.
  EXPECT_EQ(QOL_OS::flock_trywrlock(second_, SEEK_SET, 10, 0), 0);
  EXPECT_EQ(QOL_OS::flock_tryrdlock(second_, SEEK_SET, 9, 1), -1);
  EXPECT_EQ(QOL_OS::flock_unlock(first_, SEEK_SET, 0, 10), 0);
  EXPECT_EQ(QOL_OS::flock_rdlock(second_, SEEK_SET, 9, 1), 0);
}

}  // namespace
