// Reader/writer locks in the manner of POSIX: every operation returns 0 or an error number. They
// are for the locks of thread/locks/. Other code takes std::shared_mutex.
#pragma once

#include <pthread.h>
#include <time.h>

#include "commlib/qollib/os/error_number.h"

namespace QOL_OS {

struct RW_Lock {
  bool light = false;  // has no timed operations
  pthread_rwlock_t native = PTHREAD_RWLOCK_INITIALIZER;
};

// With `prefer_writers`, new readers wait behind a waiting writer. So a thread that already holds
// the lock for reading must not lock it again: it could wait for itself. A light lock differs only
// in its timed operations, which return kInvalid.
int pthread_rwlock_initex(RW_Lock* lock, bool light, bool prefer_writers);

// While somebody holds the lock, returns kBusy and leaves it as it is.
int pthread_rwlock_destroy(RW_Lock* lock);

inline int pthread_rwlock_rdlock(RW_Lock* lock) { return ::pthread_rwlock_rdlock(&lock->native); }
inline int pthread_rwlock_wrlock(RW_Lock* lock) { return ::pthread_rwlock_wrlock(&lock->native); }
inline int pthread_rwlock_unlock(RW_Lock* lock) { return ::pthread_rwlock_unlock(&lock->native); }

// Return kBusy if the lock can't be had at once.
inline int pthread_rwlock_tryrdlock(RW_Lock* lock) {
  return ::pthread_rwlock_tryrdlock(&lock->native);
}
inline int pthread_rwlock_trywrlock(RW_Lock* lock) {
  return ::pthread_rwlock_trywrlock(&lock->native);
}

// The deadline is on the wall clock. They return kTimedOut if it passes.
int pthread_rwlock_timedrdlock(RW_Lock* lock, const timespec& deadline);
int pthread_rwlock_timedwrlock(RW_Lock* lock, const timespec& deadline);

}  // namespace QOL_OS
