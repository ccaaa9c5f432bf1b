// Conditions in the manner of POSIX: every operation returns 0 or an error number. They are for
// QOL_Thread_Condition (thread_condition.h). Other code takes std::condition_variable.
#pragma once

#include <pthread.h>

#include "commlib/qollib/os/thread/mutex.h"
#include "commlib/qollib/os/time/time_value.h"

namespace QOL_OS {

struct Condition {
  uint32_t type_bits = kMutexRecursive;  // of the mutexes that it works with
  pthread_cond_t native = PTHREAD_COND_INITIALIZER;
};

int pthread_cond_init(Condition* condition, uint32_t type_bits = kMutexRecursive);
int pthread_cond_initex(Condition* condition, bool for_timed_mutexes);
inline int pthread_cond_destroy(Condition* condition) {
  return ::pthread_cond_destroy(&condition->native);
}

// The caller must hold the mutex, and holds it again afterwards, whatever the result is. They
// return kInvalid for a shared mutex or one of another type, and kTimedOut if the deadline, which
// is on the wall clock, passes. A wait may end without a signal.
int pthread_cond_wait(Condition* condition, Mutex* mutex);
int pthread_cond_timedwait(Condition* condition, Mutex* mutex, const timespec& deadline);
int pthread_cond_timedwait(Condition* condition, Mutex* mutex, QOL_Time_Value deadline);

inline int pthread_cond_signal(Condition* condition) {
  return ::pthread_cond_signal(&condition->native);
}
inline int pthread_cond_broadcast(Condition* condition) {
  return ::pthread_cond_broadcast(&condition->native);
}

}  // namespace QOL_OS
