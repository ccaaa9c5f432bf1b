// QOL_Lock_Base: the interface that every lock has, so that a container or a log
// can be given any lock, also one that does nothing (QOL_Null_Mutex).
//
//   QOL_Lock_Base& lock = many_threads ? light_mutex : no_mutex;
//   QOL_Lock_Guard guard(lock);
//
// Code that knows its lock has no use for it, and takes std::mutex or std::shared_mutex.
//
// Mutexes have lock() to relative_lock(), reader/writer locks the read and write
// operations. An operation that a lock doesn't have reports success and locks
// nothing. A failure writes a log line; nothing throws.
#pragma once

#include "commlib/qollib/non_copyable.h"
#include "commlib/qollib/os/time/clock.h"

class QOL_Lock_Base : public QOL_NON_Copyable {
 public:
  virtual ~QOL_Lock_Base() = default;

  virtual void lock() {}
  virtual bool try_lock() { return true; }
  virtual void unlock() {}  // of any kind
  // systime_...: until a moment on the wall clock. relative_...: for a time.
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
