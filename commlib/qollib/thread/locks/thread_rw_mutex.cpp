/*
 * Implements the reader/writer mutexes on the rwlock calls of QOL_OS. Both classes share lock_ and
 * the plain operations, and QOL_Thread_RW_Mutex adds the waits with a deadline. lock() and
 * try_lock() remain those of QOL_Lock_Base, which lock nothing, so callers must choose reading or
 * writing.
 */
#include "commlib/qollib/thread/locks/thread_rw_mutex.h"

#include "commlib/qollib/os/time/time_conversion.h"
#include "commlib/qollib/thread/locks/lock_failure.h"

using QOL_LIB::lock_succeeded;

// Both classes prefer writers. Without that, a steady flow of readers could keep a writer waiting
// for ever.
QOL_Thread_Light_RW_Mutex::QOL_Thread_Light_RW_Mutex(const char* name, bool light) : name_(name) {
  lock_succeeded(QOL_OS::pthread_rwlock_initex(&lock_, light, /*prefer_writers=*/true), name_,
                 "constructor", "QOL_OS::pthread_rwlock_initex");
}

QOL_Thread_Light_RW_Mutex::~QOL_Thread_Light_RW_Mutex() {
  lock_succeeded(QOL_OS::pthread_rwlock_destroy(&lock_), name_, "destructor",
                 "QOL_OS::pthread_rwlock_destroy");
}

// Ends a read lock as well as a write lock, so guards of both kinds can call it.
void QOL_Thread_Light_RW_Mutex::unlock() {
  lock_succeeded(QOL_OS::pthread_rwlock_unlock(&lock_), name_, "unlock",
                 "QOL_OS::pthread_rwlock_unlock");
}

void QOL_Thread_Light_RW_Mutex::lock_read() {
  lock_succeeded(QOL_OS::pthread_rwlock_rdlock(&lock_), name_, "lock_read",
                 "QOL_OS::pthread_rwlock_rdlock");
}

// Also returns false while a writer waits, even if only readers hold the lock.
bool QOL_Thread_Light_RW_Mutex::try_lock_read() {
  return QOL_OS::pthread_rwlock_tryrdlock(&lock_) == 0;
}

void QOL_Thread_Light_RW_Mutex::lock_write() {
  lock_succeeded(QOL_OS::pthread_rwlock_wrlock(&lock_), name_, "lock_write",
                 "QOL_OS::pthread_rwlock_wrlock");
}

bool QOL_Thread_Light_RW_Mutex::try_lock_write() {
  return QOL_OS::pthread_rwlock_trywrlock(&lock_) == 0;
}

// A deadline that passes counts as a failure and is logged, while try_lock_read() fails silently.
// The same goes for systime_lock_write().
bool QOL_Thread_RW_Mutex::systime_lock_read(const QOL_Time_Value& deadline) {
  return lock_succeeded(
      QOL_OS::pthread_rwlock_timedrdlock(&lock_, QOL_OS::time_value_to_timespec(deadline)), name_,
      "systime_lock_read", "QOL_OS::pthread_rwlock_timedrdlock");
}

bool QOL_Thread_RW_Mutex::systime_lock_write(const QOL_Time_Value& deadline) {
  return lock_succeeded(
      QOL_OS::pthread_rwlock_timedwrlock(&lock_, QOL_OS::time_value_to_timespec(deadline)), name_,
      "systime_lock_write", "QOL_OS::pthread_rwlock_timedwrlock");
}
