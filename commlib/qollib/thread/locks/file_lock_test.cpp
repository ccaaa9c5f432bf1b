/*
 * Tests QOL_File_Lock against other processes, other handles of this process, other users and a
 * disk without locks. The fixture opens kPath below a temporary root, and try_elsewhere() forks a
 * child that opens the same path and tells by its exit status whether it got the lock. Tests that
 * check for log lines, or for their absence, collect them with LogLines.
 */
#include "commlib/qollib/thread/locks/file_lock.h"

#include <gtest/gtest.h>
#include <sys/wait.h>

#include "commlib/qollib/os/file/file.h"
#include "testing/files/disk_without_locks.h"
#include "testing/files/temp_root.h"
#include "testing/log_lines.h"
#include "testing/process/child_process.h"

namespace {

constexpr char kPath[] = "C:\\.cfg.lock";

class FileLock : public testing::Test {
 protected:
  FileLock() { EXPECT_EQ(lock_.open(kPath, O_RDWR | O_CREAT, 0666), 0); }

  // Returns whether another process gets the lock.
  static bool try_elsewhere(bool (QOL_File_Lock::*operation)()) {
    const pid_t child = fork();
    if (child == 0) {
      // The child opens the file anew: a handle inherited through fork() shares the parent's
      // flock(), so it would get the lock at once.
      QOL_File_Lock lock;
      // _exit() skips the destructors and exit handlers that the child has copied from the test
      // process.
      _exit(lock.open(kPath, O_RDWR, 0) == 0 && (lock.*operation)() ? 0 : 1);
    }
    int status = 0;
    waitpid(child, &status, 0);
    // A child that a signal killed also has a status other than 0, so it counts as not having got
    // the lock.
    return status == 0;
  }

  // Declared before lock_, so the root exists when lock_ opens its file and goes away only after
  // lock_ is destroyed.
  const TempRoot root_;
  QOL_File_Lock lock_;
};

TEST_F(FileLock, KeepsOtherProcessesOutOfAnEmptyFile) {
  lock_.lock_write();
  EXPECT_FALSE(try_elsewhere(&QOL_File_Lock::try_lock_read));
  EXPECT_FALSE(try_elsewhere(&QOL_File_Lock::try_lock_write));

  // The same handle turns its write lock into a read lock, with no unlock() in between.
  lock_.lock_read();
  EXPECT_TRUE(try_elsewhere(&QOL_File_Lock::try_lock_read));
  EXPECT_FALSE(try_elsewhere(&QOL_File_Lock::try_lock_write));

  lock_.unlock();
  EXPECT_TRUE(try_elsewhere(&QOL_File_Lock::try_lock_write));
}

TEST_F(FileLock, UnlocksAFileThatHasGrown) {
  const LogLines log(QOL_LIB::kLogError);
  lock_.lock_write();
  // The file was empty when it was locked and now has 5 bytes. unlock() must free it all the same.
  ASSERT_EQ(QOL_OS::write(lock_.get_handle(), "grown", 5), 5);
  lock_.unlock();
  EXPECT_TRUE(log.lines().empty());
  EXPECT_TRUE(try_elsewhere(&QOL_File_Lock::try_lock_write));
}

TEST_F(FileLock, KeepsOtherHandlesOfThisProcessOut) {
  QOL_File_Lock other;
  ASSERT_EQ(other.open(kPath, O_RDWR, 0), 0);
  lock_.lock_write();
  const LogLines log;
  EXPECT_FALSE(other.try_lock_write());
  ASSERT_EQ(log.lines().size(), 2u);
  // Operation 6 is LOCK_EX|LOCK_NB, 2 + 4, which the next line spells out.
  EXPECT_EQ(log.lines()[0], "4 [TAG:][qollib] QOL_OS::flock fail. operation =6 ret =-1");
  EXPECT_NE(log.lines()[1].find("function:QOL_File_Lock::try_lock_write,"
                                "fail info:QOL_OS::flock LOCK_EX|LOCK_NB,return -1,last error 11."),
            std::string::npos)
      << log.lines()[1];

  lock_.close();
  EXPECT_TRUE(other.try_lock_write());
}

// If root has started the game once, the lock file belongs to root.
TEST_F(FileLock, IsForEveryUserWhoMayEnterItsFolder) {
  constexpr char kLock[] = "C:\\lock";
  constexpr uid_t kNobody = 65534;
  // This umask would cut a mode of 0666 down to 0600, so the check below shows that open(path)
  // doesn't depend on it.
  const mode_t umask_before = umask(077);
  EXPECT_EQ(QOL_File_Lock().open(kLock), 0);
  umask(umask_before);
  struct stat status;
  QOL_OS::stat(kLock, &status);
  EXPECT_EQ(status.st_mode & 0777, 0666u);

  chmod(root_.path().c_str(), 0755);
  chmod((root_.path() + "/lock").c_str(), 0444);  // a lock needs no right to write
  ChildProcess game([&] {
    // Only root can change its user; otherwise the child runs as the present one. Exit status 2
    // tells a failed setuid() from a failed lock.
    if (geteuid() == 0 && setuid(kNobody) != 0) return 2;
    QOL_File_Lock lock;
    return lock.open(kLock) == 0 && lock.try_lock_write() ? 0 : 1;
  });
  EXPECT_EQ(game.wait(), 0);
}

TEST_F(FileLock, IsNotWaitedForWithoutAFile) {
  QOL_File_Lock none;
  // Without a file the handle is -1, and the call must fail at once instead of using up its hour.
  EXPECT_FALSE(none.lock_read_within(std::chrono::hours(1)));
  EXPECT_EQ(errno, EBADF);
}

TEST_F(FileLock, CountsAsHeldOnADiskWithoutLocks) {
  const DiskWithoutLocks disk;
  const LogLines log;
  EXPECT_TRUE(lock_.lock_read_within({}));
  EXPECT_TRUE(lock_.lock_write_within({}));
  lock_.close();
  EXPECT_TRUE(log.lines().empty()) << log.text();
}

TEST_F(FileLock, ClosesOnlyWhatItOpened) {
  const int handle = lock_.get_handle();
  { QOL_File_Lock(handle).lock_read(); }
  // The temporary lock above has been destroyed by now, and the write shows that it left the
  // handle open.
  EXPECT_EQ(QOL_OS::write(handle, "x", 1), 1);

  // After a failed open() the lock must not keep its earlier handle.
  EXPECT_EQ(lock_.open("C:\\no such folder\\file", O_RDWR, 0), -1);
  EXPECT_EQ(lock_.get_handle(), -1);
}

}  // namespace
