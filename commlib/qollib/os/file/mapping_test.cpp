/*
 * Checks which mappings mmap() refuses, and that a child process can pass data through System V
 * memory.
 */
#include "commlib/qollib/os/file/mapping.h"

#include <gtest/gtest.h>

#include "testing/process/child_process.h"

namespace {

TEST(Mapping, RefusesWhatNoCallerCanMean) {
  EXPECT_EQ(QOL_OS::mmap(nullptr, 4096, PROT_WRITE, MAP_SHARED, -1, 0), MAP_FAILED);
  EXPECT_EQ(errno, 10045);
  EXPECT_EQ(QOL_OS::mmap(nullptr, 4096, PROT_READ, MAP_SHARED | MAP_FIXED, -1, 0), MAP_FAILED);
  EXPECT_EQ(errno, 129);

  void* page = QOL_OS::mmap(nullptr, 4096, PROT_READ, MAP_SHARED, -1, 0);
  ASSERT_NE(page, MAP_FAILED);
  // The system's plain MAP_FIXED would silently replace the page. Here the call fails and leaves
  // it mapped, so the munmap() below still has something to release.
  EXPECT_EQ(QOL_OS::mmap(page, 4096, PROT_READ, MAP_SHARED | MAP_FIXED, -1, 0), MAP_FAILED);
  EXPECT_EQ(QOL_OS::munmap(page, 4096), 0);
}

TEST(Mapping, SystemVMemoryIsSharedWithoutAFile) {
  const int id = QOL_OS::shmget(IPC_PRIVATE, 4096, IPC_CREAT | 0600);
  ASSERT_GE(id, 0);
  const auto* seen = static_cast<const char*>(QOL_OS::shmat(id, nullptr, SHM_RDONLY));
  ChildProcess writer([&] {
    *static_cast<char*>(QOL_OS::shmat(id, nullptr, 0)) = 'x';
    return 0;
  });
  EXPECT_EQ(writer.wait(), 0);
  EXPECT_EQ(*seen, 'x');
  // This only marks the segment for removal. It lives until the last process detaches, so shmdt()
  // may follow.
  EXPECT_EQ(QOL_OS::shmctl(id, IPC_RMID, nullptr), 0);
  EXPECT_EQ(QOL_OS::shmdt(seen), 0);
}

}  // namespace
