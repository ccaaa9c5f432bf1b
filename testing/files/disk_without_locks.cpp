#include "testing/files/disk_without_locks.h"

#include <errno.h>
#include <sys/file.h>
#include <sys/syscall.h>
#include <unistd.h>

#include <atomic>

namespace {
std::atomic<bool> disk_has_locks = true;
}  // namespace

// Test programs call this function in place of the C library's.
int flock(int file, int operation) {
  if (disk_has_locks) return static_cast<int>(syscall(SYS_flock, file, operation));
  errno = ENOLCK;
  return -1;
}

DiskWithoutLocks::DiskWithoutLocks() { disk_has_locks = false; }
DiskWithoutLocks::~DiskWithoutLocks() { disk_has_locks = true; }
