// Mutexes for code that can be given any lock (lock_base.h). QOL_Thread_Light_Mutex is the ordinary
// one. The thread that holds it may lock it again, and must unlock it as often. It has no
// operations with a deadline.
#pragma once

#include "commlib/qollib/os/thread/mutex.h"
#include "commlib/qollib/thread/locks/lock_base.h"

// What these mutexes have in common.
class QOL_Thread_Mutex : public QOL_Lock_Base {
 public:
  ~QOL_Thread_Mutex() override;

  void lock() override;
  bool try_lock() override;
  void unlock() override;

  QOL_OS::Mutex* native() { return &mutex_; }

 protected:
  QOL_Thread_Mutex(const char* name, bool recursive, bool timed);

  const char* const name_;  // of the class, for log lines
  QOL_OS::Mutex mutex_;
};

class QOL_Thread_Light_Mutex final : public QOL_Thread_Mutex {
 public:
  QOL_Thread_Light_Mutex() : QOL_Thread_Mutex("QOL_Thread_Light_Mutex", true, false) {}
};

using QOL_Thread_Spin_Mutex = QOL_Thread_Light_Mutex;

// Like the light mutex, but a thread can also wait for it until a deadline.
class QOL_Thread_Recursive_Mutex final : public QOL_Thread_Mutex {
 public:
  QOL_Thread_Recursive_Mutex() : QOL_Thread_Mutex("QOL_Thread_Recursive_Mutex", true, true) {}

  bool systime_lock(const QOL_Time_Value& deadline) override;
};

// The thread that holds it must not lock it again: it would wait for itself for ever.
class QOL_Thread_NONR_Mutex final : public QOL_Thread_Mutex {
 public:
  QOL_Thread_NONR_Mutex() : QOL_Thread_Mutex("QOL_Thread_NONR_Mutex", false, true) {}

  // Writes no log line if the deadline passes.
  bool systime_lock(const QOL_Time_Value& deadline) override;
};
