// Mutexes for code that can be given any lock (lock_base.h). QOL_Thread_Light_Mutex is the ordinary
// one: its owner may lock it again, and unlocks it as often.
#pragma once

#include "commlib/qollib/os/thread/mutex.h"
#include "commlib/qollib/thread/locks/lock_base.h"

// What they have in common.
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

// Can be locked again by its owner, and waited for until a deadline.
class QOL_Thread_Recursive_Mutex final : public QOL_Thread_Mutex {
 public:
  QOL_Thread_Recursive_Mutex() : QOL_Thread_Mutex("QOL_Thread_Recursive_Mutex", true, true) {}

  bool systime_lock(const QOL_Time_Value& deadline) override;
};

// Can't be locked again by its owner, who would wait for itself.
class QOL_Thread_NONR_Mutex final : public QOL_Thread_Mutex {
 public:
  QOL_Thread_NONR_Mutex() : QOL_Thread_Mutex("QOL_Thread_NONR_Mutex", false, true) {}

  // A deadline that passes writes no log line.
  bool systime_lock(const QOL_Time_Value& deadline) override;
};
