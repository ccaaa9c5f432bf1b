#include "commlib/qollib/os/thread/condition.h"

#include "commlib/qollib/os/thread/timed_wait.h"
#include "commlib/qollib/os/time/time_conversion.h"

namespace QOL_OS {

int pthread_cond_init(Condition* condition, uint32_t type_bits) {
  condition->type_bits = type_bits;
  return ::pthread_cond_init(&condition->native, nullptr);
}

int pthread_cond_initex(Condition* condition, bool for_timed_mutexes) {
  return pthread_cond_init(condition, kMutexRecursive | (for_timed_mutexes ? kMutexTimed : 0));
}

// A shared mutex doesn't fit: the wait would unlock it for this process only.
static bool fit(const Condition& condition, const Mutex& mutex) {
  return condition.type_bits == mutex.type_bits && mutex.shared_file == -1;
}

int pthread_cond_wait(Condition* condition, Mutex* mutex) {
  if (!fit(*condition, *mutex)) return kInvalid;
  return ::pthread_cond_wait(&condition->native, &mutex->native);
}

int pthread_cond_timedwait(Condition* condition, Mutex* mutex, const timespec& deadline) {
  if (!fit(*condition, *mutex)) return kInvalid;
  const timespec until = wait_deadline(deadline);
  return wait_result(
      ::pthread_cond_clockwait(&condition->native, &mutex->native, kWaitClock, &until));
}

int pthread_cond_timedwait(Condition* condition, Mutex* mutex, QOL_Time_Value deadline) {
  return pthread_cond_timedwait(condition, mutex, time_value_to_timespec(deadline));
}

}  // namespace QOL_OS
