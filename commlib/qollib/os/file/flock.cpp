/*
 * Locks whole files through flock() and ranges through fcntl(), and repeats either call when a
 * signal interrupts it. The range functions differ only in the kind of lock and the choice to wait
 * that they pass to lock_range(). The two families don't exclude each other, so all users of a
 * file must agree on one.
 */
#include "commlib/qollib/os/file/flock.h"

#include <errno.h>
#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>

#include "commlib/qollib/log.h"
#include "commlib/qollib/os/error_number.h"
#include "commlib/qollib/os/file/file.h"

namespace QOL_OS {
namespace {

// F_OFD_SETLK: the locks belong to the handle, as those of flock() do, and not to the process.
int lock_range(const char* function, int file, bool wait, short type, int origin, off_t offset,
               off_t length) {
  // The braces also set l_pid to 0, without which the F_OFD commands fail with EINVAL.
  struct flock range {};
  range.l_type = type;
  range.l_whence = static_cast<short>(origin);
  range.l_start = offset;
  range.l_len = length;
  const int command = wait ? F_OFD_SETLKW : F_OFD_SETLK;
  if (TEMP_FAILURE_RETRY(::fcntl(file, command, &range)) == 0) return 0;

  QOL_LOG(QOL_LIB::kLogError, "[TAG:][qollib][%s] %s fail. len=%d errno=%d", function,
          type == F_UNLCK ? "unlock" : "lockfile", static_cast<int>(length), errno);
  return -1;
}

}  // namespace

int open_lock_file(std::string_view path) {
  int file = open(path, O_RDWR);  // over NFS, a lock for writing needs a handle that can write
  // The user may not write the file, or the disk is read-only. On a local disk flock() takes even
  // an exclusive lock on such a handle, but flock_wrlock() needs one that can write.
  if (file < 0 && (errno == EACCES || errno == EROFS)) return open(path, O_RDONLY);
  if (file >= 0 || errno != ENOENT) return file;
  constexpr mode_t kEverybody = 0666;
  // Without O_EXCL, it is no error if another process has made the file since the first attempt.
  file = open(path, O_RDWR | O_CREAT, kEverybody);
  if (file >= 0) ::fchmod(file, kEverybody);  // open() has taken the umask off these rights
  return file;
}

int flock(int file, int operation) {
  // The later line wins: LOCK_SH beats LOCK_EX, which beats LOCK_UN. LOCK_NB alone leaves 0 here
  // and is refused with kInvalid.
  int wanted = operation & LOCK_UN;
  if (operation & LOCK_EX) wanted = LOCK_EX;
  if (operation & LOCK_SH) wanted = LOCK_SH;

  int result = -1;
  if (wanted == 0) {
    errno = kInvalid;
  } else {
    result = TEMP_FAILURE_RETRY(::flock(file, wanted | (operation & LOCK_NB)));
  }
  if (result != 0) {
    QOL_LOG(QOL_LIB::kLogError, "[TAG:][qollib] QOL_OS::flock fail. operation =%d ret =%d",
            operation, result);
  }
  return result;
}

int flock_rdlock(int file, int origin, off_t offset, off_t length) {
  return lock_range("QOL_OS::flock_rdlock", file, true, F_RDLCK, origin, offset, length);
}

int flock_wrlock(int file, int origin, off_t offset, off_t length) {
  QOL_LOG(QOL_LIB::kLogDebug, "[TAG:][qollib][%s] lock len=%u", "QOL_OS::flock_wrlock",
          static_cast<unsigned>(length));
  return lock_range("QOL_OS::flock_wrlock", file, true, F_WRLCK, origin, offset, length);
}

int flock_tryrdlock(int file, int origin, off_t offset, off_t length) {
  return lock_range("QOL_OS::flock_tryrdlock", file, false, F_RDLCK, origin, offset, length);
}

int flock_trywrlock(int file, int origin, off_t offset, off_t length) {
  return lock_range("QOL_OS::flock_trywrlock", file, false, F_WRLCK, origin, offset, length);
}

// Giving up a lock never has to wait for another holder, so this uses the command that doesn't
// wait.
int flock_unlock(int file, int origin, off_t offset, off_t length) {
  return lock_range("QOL_OS::flock_unlock", file, false, F_UNLCK, origin, offset, length);
}

}  // namespace QOL_OS
