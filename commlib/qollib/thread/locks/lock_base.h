// QOL_Lock_Base: the interface that all locks between threads have (QOL_File_Lock, between
// processes, has not). So a container or a log can be given any of them, also one that does nothing
// (QOL_Null_Mutex).
//
//   QOL_Lock_Base& lock = many_threads ? static_cast<QOL_Lock_Base&>(mutex) : null_mutex;
//   QOL_Lock_Guard guard(lock);
//
// Code that needn't choose its lock at run time takes std::mutex or std::shared_mutex.
//
// Mutexes have lock() and try_lock(), and reader/writer locks have the same for reading and for
// writing. Only some classes can also wait until a deadline. If a lock doesn't have an operation, a
// call reports success and locks nothing. An unlock() after that could end another thread's lock.
// Nothing throws. Failures are logged, except those of try_...().
#pragma once

#include "commlib/qollib/non_copyable.h"
#include "commlib/qollib/os/time/clock.h"

class QOL_Lock_Base : public QOL_NON_Copyable {
 public:
  virtual ~QOL_Lock_Base() = default;

  virtual void lock() {}
  virtual bool try_lock() { return true; }
  virtual void unlock() {}  // after any of the lock operations
  // systime_...() waits until a moment on the wall clock, and relative_...() for a time.
  virtual bool systime_lock(const QOL_Time_Value& /*deadline*/) { return true; }
  virtual bool relative_lock(const QOL_Time_Value& timeout) {
    return systime_lock(QOL_OS::gettimeofday() + timeout);
  }

  virtual void lock_read() {}
  virtual bool try_lock_read() { return true; }
  virtual bool systime_lock_read(const QOL_Time_Value& /*deadline*/) { return true; }
  virtual bool relative_lock_read(const QOL_Time_Value& timeout) {
    return systime_lock_read(QOL_OS::gettimeofday() + timeout);
  }

  virtual void lock_write() {}
  virtual bool try_lock_write() { return true; }
  virtual bool systime_lock_write(const QOL_Time_Value& /*deadline*/) { return true; }
  virtual bool relative_lock_write(const QOL_Time_Value& timeout) {
    return systime_lock_write(QOL_OS::gettimeofday() + timeout);
  }
};

class QOL_Null_Mutex : public QOL_Lock_Base {};
