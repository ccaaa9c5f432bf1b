// QOL_Thread_Condition: a thread sleeps until another one has work for it.
//
//   QOL_Lock_Guard guard(mutex);
//   while (queue.empty()) condition.wait(mutex);     // another thread calls signal()
//
// The mutex, which the thread must have locked only once, is unlocked during the wait, and locked
// again after it. A wait may end without a signal, so callers test in a loop what they wait for.
#pragma once

#include "commlib/qollib/os/thread/condition.h"
#include "commlib/qollib/thread/locks/lock_base.h"
#include "commlib/qollib/thread/locks/thread_mutex.h"

class QOL_Condition_Base : public QOL_NON_Copyable {
 public:
  virtual ~QOL_Condition_Base() = default;
};

// Works with a QOL_Thread_Light_Mutex or a QOL_Thread_Recursive_Mutex.
template <typename Mutex>
class QOL_Thread_Condition : public QOL_Condition_Base {
 public:
  QOL_Thread_Condition();
  ~QOL_Thread_Condition() override;

  void wait(Mutex& mutex);

  // Wait until a moment on the wall clock, or for a time. They return true even if no signal has
  // come by then, and false only after a failure.
  bool systime_wait(Mutex& mutex, const QOL_Time_Value& deadline);
  bool relative_wait(Mutex& mutex, const QOL_Time_Value& timeout) {
    return systime_wait(mutex, QOL_OS::gettimeofday() + timeout);
  }

  // Wake up one waiting thread, or all. The caller needn't hold the mutex. They return 0.
  virtual int signal();
  virtual int broadcast();

 private:
  QOL_OS::Condition condition_;
};

extern template class QOL_Thread_Condition<QOL_Thread_Light_Mutex>;
extern template class QOL_Thread_Condition<QOL_Thread_Recursive_Mutex>;

// For code that runs on one thread: nothing waits. Callers may rely on the results, though those of
// systime_wait() and relative_wait() differ.
class QOL_Null_Condition : public QOL_Condition_Base {
 public:
  virtual void wait(QOL_Lock_Base&) {}
  virtual bool systime_wait(QOL_Lock_Base&, const QOL_Time_Value&) { return true; }
  virtual bool relative_wait(QOL_Lock_Base&, const QOL_Time_Value&) { return false; }
  virtual int signal() { return 0; }
  virtual int broadcast() { return 0; }
};
