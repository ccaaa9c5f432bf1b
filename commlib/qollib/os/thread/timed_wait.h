// How the locks and conditions of this folder wait for a deadline.
//
// Callers give deadlines on the wall clock. When a wait begins, its deadline is turned into the
// time that is left, which is then counted on the monotonic clock. So a wait gets neither shorter
// nor longer if somebody sets the wall clock.
#pragma once

#include <errno.h>
#include <pthread.h>
#include <semaphore.h>
#include <time.h>

#include "commlib/qollib/os/error_number.h"
#include "commlib/qollib/os/time/time_value.h"

namespace QOL_OS {

#ifdef __SANITIZE_THREAD__
// The thread sanitiser doesn't know the functions that count on the monotonic clock.
inline constexpr clockid_t kWaitClock = CLOCK_REALTIME;
inline int timed_lock(pthread_mutex_t* lock, const timespec& deadline) {
  return ::pthread_mutex_timedlock(lock, &deadline);
}
inline int timed_read_lock(pthread_rwlock_t* lock, const timespec& deadline) {
  return ::pthread_rwlock_timedrdlock(lock, &deadline);
}
inline int timed_write_lock(pthread_rwlock_t* lock, const timespec& deadline) {
  return ::pthread_rwlock_timedwrlock(lock, &deadline);
}
inline int timed_sem_wait(sem_t* semaphore, const timespec& deadline) {
  return ::sem_timedwait(semaphore, &deadline);
}
#else
inline constexpr clockid_t kWaitClock = CLOCK_MONOTONIC;
inline int timed_lock(pthread_mutex_t* lock, const timespec& deadline) {
  return ::pthread_mutex_clocklock(lock, kWaitClock, &deadline);
}
inline int timed_read_lock(pthread_rwlock_t* lock, const timespec& deadline) {
  return ::pthread_rwlock_clockrdlock(lock, kWaitClock, &deadline);
}
inline int timed_write_lock(pthread_rwlock_t* lock, const timespec& deadline) {
  return ::pthread_rwlock_clockwrlock(lock, kWaitClock, &deadline);
}
inline int timed_sem_wait(sem_t* semaphore, const timespec& deadline) {
  return ::sem_clockwait(semaphore, kWaitClock, &deadline);
}
#endif

// Returns the time until the deadline, or 0 if it has passed.
QOL_Time_Value time_left(const timespec& wall_deadline);

// Returns the moment on kWaitClock at which the deadline passes.
timespec wait_deadline(const timespec& wall_deadline);

inline int wait_result(int error) { return error == ETIMEDOUT ? kTimedOut : error; }

}  // namespace QOL_OS
