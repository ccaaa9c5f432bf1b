/*
 * Sets up, destroys and takes with a deadline the system's reader/writer lock inside an RW_Lock;
 * the timed calls turn a wall-clock deadline into one on kWaitClock first.
 */
#include "commlib/qollib/os/thread/rwlock.h"

#include "commlib/qollib/os/thread/timed_wait.h"

namespace QOL_OS {

int pthread_rwlock_initex(RW_Lock* lock, bool light, bool prefer_writers) {
  lock->light = light;
  // The kind must be the NONRECURSIVE one, because glibc treats plain PREFER_WRITER like reader
  // preference.
  pthread_rwlockattr_t attribute;
  ::pthread_rwlockattr_init(&attribute);
  ::pthread_rwlockattr_setkind_np(&attribute, prefer_writers
                                                  ? PTHREAD_RWLOCK_PREFER_WRITER_NONRECURSIVE_NP
                                                  : PTHREAD_RWLOCK_PREFER_READER_NP);
  const int result = ::pthread_rwlock_init(&lock->native, &attribute);
  ::pthread_rwlockattr_destroy(&attribute);
  return result;
}

int pthread_rwlock_destroy(RW_Lock* lock) {
  // A try for the write lock succeeds only while no reader or writer holds it, so it serves as the
  // test for use.
  if (::pthread_rwlock_trywrlock(&lock->native) != 0) return kBusy;
  ::pthread_rwlock_unlock(&lock->native);
  return ::pthread_rwlock_destroy(&lock->native);
}

int pthread_rwlock_timedrdlock(RW_Lock* lock, const timespec& deadline) {
  if (lock->light) return kInvalid;
  return wait_result(timed_read_lock(&lock->native, wait_deadline(deadline)));
}

int pthread_rwlock_timedwrlock(RW_Lock* lock, const timespec& deadline) {
  if (lock->light) return kInvalid;
  return wait_result(timed_write_lock(&lock->native, wait_deadline(deadline)));
}

}  // namespace QOL_OS
