/*
 * Implements the mutex classes on the pthread calls of QOL_OS. They share mutex_ and the plain
 * operations, and differ in the flags they give the constructor and in systime_lock(). Failures go
 * through lock_succeeded(), which logs them under name_.
 */
#include "commlib/qollib/thread/locks/thread_mutex.h"

#include "commlib/qollib/os/time/time_conversion.h"
#include "commlib/qollib/thread/locks/lock_failure.h"

using QOL_LIB::lock_succeeded;

QOL_Thread_Mutex::QOL_Thread_Mutex(const char* name, bool recursive, bool timed) : name_(name) {
  lock_succeeded(QOL_OS::pthread_mutex_initex(&mutex_, false, recursive, timed), name_,
                 "constructor", "QOL_OS::pthread_mutex_initex");
}

QOL_Thread_Mutex::~QOL_Thread_Mutex() {
  lock_succeeded(QOL_OS::pthread_mutex_destroy(&mutex_), name_, "destructor",
                 "QOL_OS::pthread_mutex_destroy");
}

void QOL_Thread_Mutex::lock() {
  lock_succeeded(QOL_OS::pthread_mutex_lock(&mutex_), name_, "lock", "QOL_OS::pthread_mutex_lock");
}

// A mutex that is taken is an ordinary result here, so nothing is logged. Any other error also
// gives false.
bool QOL_Thread_Mutex::try_lock() { return QOL_OS::pthread_mutex_trylock(&mutex_) == 0; }

void QOL_Thread_Mutex::unlock() {
  lock_succeeded(QOL_OS::pthread_mutex_unlock(&mutex_), name_, "unlock",
                 "QOL_OS::pthread_mutex_unlock");
}

// A deadline that passes is logged here like any other failure, unlike in QOL_Thread_NONR_Mutex.
bool QOL_Thread_Recursive_Mutex::systime_lock(const QOL_Time_Value& deadline) {
  return lock_succeeded(
      QOL_OS::pthread_mutex_timedlock(&mutex_, QOL_OS::time_value_to_timespec(deadline)), name_,
      "systime_lock", "QOL_OS::pthread_mutex_timedlock");
}

bool QOL_Thread_NONR_Mutex::systime_lock(const QOL_Time_Value& deadline) {
  const int result =
      QOL_OS::pthread_mutex_timedlock(&mutex_, QOL_OS::time_value_to_timespec(deadline));
  // Returns before lock_succeeded() can write a line; other errors still reach it.
  if (result == QOL_OS::kTimedOut) return false;
  return lock_succeeded(result, name_, "systime_lock", "QOL_OS::pthread_mutex_timedlock");
}
