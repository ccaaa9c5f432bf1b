// Reader/writer mutexes: many threads may read at once, one may write alone.
//
//   QOL_Thread_RW_Mutex mutex;
//   { QOL_Read_Guard guard(mutex); ... }
//   { QOL_Write_Guard guard(mutex); ... }
//
// New readers wait behind a waiting writer, so a thread must not read-lock a mutex that it holds.
#pragma once

#include "commlib/qollib/os/thread/rwlock.h"
#include "commlib/qollib/thread/locks/lock_base.h"

class QOL_Thread_Light_RW_Mutex : public QOL_Lock_Base {
 public:
  QOL_Thread_Light_RW_Mutex() : QOL_Thread_Light_RW_Mutex("QOL_Thread_Light_RW_Mutex", true) {}
  ~QOL_Thread_Light_RW_Mutex() override;

  void unlock() override;
  void lock_read() override;
  bool try_lock_read() override;
  void lock_write() override;
  bool try_lock_write() override;

 protected:
  QOL_Thread_Light_RW_Mutex(const char* name, bool light);

  const char* const name_;  // of the class, for log lines
  QOL_OS::RW_Lock lock_;
};

// A thread can also wait for this one until a deadline.
class QOL_Thread_RW_Mutex final : public QOL_Thread_Light_RW_Mutex {
 public:
  QOL_Thread_RW_Mutex() : QOL_Thread_Light_RW_Mutex("QOL_Thread_RW_Mutex", false) {}

  bool systime_lock_read(const QOL_Time_Value& deadline) override;
  bool systime_lock_write(const QOL_Time_Value& deadline) override;
};
