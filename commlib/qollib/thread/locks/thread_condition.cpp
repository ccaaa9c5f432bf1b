/*
 * Implements QOL_Thread_Condition on the condition calls of QOL_OS, for the two mutex types
 * instantiated at the end. The waits pass on the mutex's native() handle and log failures under
 * the name in kName, while signal() and broadcast() just return the result of the call.
 */
#include "commlib/qollib/thread/locks/thread_condition.h"

#include <type_traits>

#include "commlib/qollib/thread/locks/lock_failure.h"

using QOL_LIB::lock_succeeded;

namespace {

// The condition gets the same timed flag as its mutex: true for the recursive mutex, false for the
// light one.
template <typename Mutex>
constexpr bool kTimed = std::is_same_v<Mutex, QOL_Thread_Recursive_Mutex>;

template <typename Mutex>
constexpr const char* kName =
    kTimed<Mutex> ? "QOL_Thread_Condition<class QOL_Thread_Recursive_Mutex>"
                  : "QOL_Thread_Condition<class QOL_Thread_Light_Mutex>";

}  // namespace

template <typename Mutex>
QOL_Thread_Condition<Mutex>::QOL_Thread_Condition() {
  QOL_OS::pthread_cond_initex(&condition_, kTimed<Mutex>);
}

template <typename Mutex>
QOL_Thread_Condition<Mutex>::~QOL_Thread_Condition() {
  QOL_OS::pthread_cond_destroy(&condition_);
}

template <typename Mutex>
void QOL_Thread_Condition<Mutex>::wait(Mutex& mutex) {
  lock_succeeded(QOL_OS::pthread_cond_wait(&condition_, mutex.native()), kName<Mutex>, "wait",
                 "QOL_OS::pthread_cond_wait");
}

template <typename Mutex>
bool QOL_Thread_Condition<Mutex>::systime_wait(Mutex& mutex, const QOL_Time_Value& deadline) {
  const int result = QOL_OS::pthread_cond_timedwait(&condition_, mutex.native(), deadline);
  // The timeout is tested first, so it counts as success and never reaches lock_succeeded(), which
  // would log it.
  return result == QOL_OS::kTimedOut ||
         lock_succeeded(result, kName<Mutex>, "systime_wait", "QOL_OS::pthread_cond_timedwait");
}

template <typename Mutex>
int QOL_Thread_Condition<Mutex>::signal() {
  return QOL_OS::pthread_cond_signal(&condition_);
}

template <typename Mutex>
int QOL_Thread_Condition<Mutex>::broadcast() {
  return QOL_OS::pthread_cond_broadcast(&condition_);
}

// The members are defined only in this file, so a further mutex type needs an instantiation here,
// or its users won't link.
template class QOL_Thread_Condition<QOL_Thread_Light_Mutex>;
template class QOL_Thread_Condition<QOL_Thread_Recursive_Mutex>;
