/*
 * Locks a file with flock(), shared for readers and exclusive for writers. Both open() functions
 * pass their new handle to keep(), which replaces the old one, and close() gives up the lock and
 * the file. The plain lock functions make one system call and hand its result to lock_succeeded(),
 * along with the names of the class, the method and the call. The functions with a time limit try
 * repeatedly in lock_within() instead.
 */
#include "commlib/qollib/thread/locks/file_lock.h"

#include <cerrno>
#include <thread>

#include "commlib/qollib/os/file/file.h"
#include "commlib/qollib/os/file/flock.h"
#include "commlib/qollib/os/thread/interruption.h"
#include "commlib/qollib/thread/locks/lock_failure.h"

using QOL_LIB::lock_succeeded;

namespace {

constexpr char kName[] = "QOL_File_Lock";

bool means_disk_without_locks(int error) {
  return error == ENOLCK || error == ENOSYS || error == EOPNOTSUPP;
}

// The system's flock() has no time limit, so this tries again and again.
bool lock_within(std::chrono::milliseconds patience, bool (*try_lock)(int), int handle) {
  constexpr std::chrono::milliseconds kBetweenTries(5);
  // Kept outside the lambda, whose own result only says whether to stop: it is true after a
  // hopeless error as well.
  bool locked = false;
  QOL_OS::wait_interruptibly(patience, [&](std::chrono::nanoseconds limit) {
    // errno is looked at only if the try failed. A disk without locks counts as locked, so callers
    // can go on there.
    locked = try_lock(handle) || means_disk_without_locks(errno);
    // EWOULDBLOCK means that somebody else holds the lock, the one case in which another try may
    // help.
    if (locked || errno != EWOULDBLOCK) return true;  // after any other error, waiting is no use
    // A limit below 5 ms shortens the pause.
    std::this_thread::sleep_for(std::min<std::chrono::nanoseconds>(limit, kBetweenTries));
    return false;
  });
  return locked;
}

}  // namespace

QOL_File_Lock::~QOL_File_Lock() { close(); }

int QOL_File_Lock::open(std::string_view path) { return keep(QOL_OS::open_lock_file(path)); }

int QOL_File_Lock::open(std::string_view path, int flags, int mode) {
  return keep(QOL_OS::open(path, flags, mode));
}

// The new file is already open when the old one is closed here. If opening failed, the old file is
// closed all the same, and the object is left without one.
int QOL_File_Lock::keep(int handle) {
  close();
  handle_ = handle;
  opened_here_ = handle_ != -1;
  return opened_here_ ? 0 : -1;
}

int QOL_File_Lock::close() {
  if (handle_ == -1) return 0;
  QOL_OS::unlock(handle_);  // this class's unlock() would log an error on a disk without locks
  // A handle that this object didn't open is unlocked, but stays open.
  if (opened_here_) QOL_OS::close(handle_);
  // A second close() then returns at once, for example in the destructor after an explicit call.
  handle_ = -1;
  opened_here_ = false;
  return 0;
}

// Without LOCK_NB, flock() waits until the lock is free.
void QOL_File_Lock::lock_read() {
  lock_succeeded(QOL_OS::flock(handle_, LOCK_SH), kName, "lock_read", "QOL_OS::flock LOCK_SH");
}

void QOL_File_Lock::lock_write() {
  lock_succeeded(QOL_OS::flock(handle_, LOCK_EX), kName, "lock_write", "QOL_OS::flock LOCK_EX");
}

// LOCK_NB makes flock() fail with EWOULDBLOCK at once if the lock is taken.
bool QOL_File_Lock::try_lock_read() {
  return lock_succeeded(QOL_OS::flock(handle_, LOCK_SH | LOCK_NB), kName, "try_lock_read",
                        "QOL_OS::flock LOCK_SH|LOCK_NB");
}

bool QOL_File_Lock::try_lock_write() {
  return lock_succeeded(QOL_OS::flock(handle_, LOCK_EX | LOCK_NB), kName, "try_lock_write",
                        "QOL_OS::flock LOCK_EX|LOCK_NB");
}

// The outcome goes straight to the caller and not through lock_succeeded().
bool QOL_File_Lock::lock_read_within(std::chrono::milliseconds patience) {
  return lock_within(patience, QOL_OS::try_lock_shared, handle_);
}

bool QOL_File_Lock::lock_write_within(std::chrono::milliseconds patience) {
  return lock_within(patience, QOL_OS::try_lock, handle_);
}

void QOL_File_Lock::unlock() {
  lock_succeeded(QOL_OS::flock(handle_, LOCK_UN), kName, "unlock", "QOL_OS::flock LOCK_UN");
}
