// Mutexes in the manner of POSIX: every operation returns 0 or an error number. They are for the
// locks of thread/locks/, and for processes that share one by its name. Other code takes
// std::mutex.
//
//   QOL_OS::Mutex mutex;
//   QOL_OS::pthread_mutex_initex(&mutex, /*shared=*/false, /*recursive=*/true, /*timed=*/false);
#pragma once

#include <pthread.h>
#include <time.h>

#include <cstdint>
#include <string>

#include "commlib/qollib/os/error_number.h"

namespace QOL_OS {

inline constexpr uint32_t kMutexRecursive = 8;
inline constexpr uint32_t kMutexTimed = 0x100000;

struct Mutex {
  uint32_t type_bits = 0;
  pthread_mutex_t native = PTHREAD_MUTEX_INITIALIZER;

  // Processes that share the mutex contend for the lock of this file. The holder may have
  // locked it several times.
  int shared_file = -1;
  int32_t depth = 0;
};

struct MutexAttribute {
  bool shared = false;  // between the processes that give the same name
  uint32_t type_bits = kMutexRecursive;
  std::string name;
};

// Without an attribute: private, neither recursive nor timed.
int pthread_mutex_init(Mutex* mutex, const MutexAttribute* attribute = nullptr);
int pthread_mutex_initex(Mutex* mutex, bool shared, bool recursive, bool timed,
                         const std::string& name = "");
int pthread_mutex_destroy(Mutex* mutex);

// A shared mutex is free again when the process that holds it dies.
int pthread_mutex_lock(Mutex* mutex);
int pthread_mutex_unlock(Mutex* mutex);

// kBusy when it is held; kWouldBlock from a mutex that is not recursive.
int pthread_mutex_trylock(Mutex* mutex);

// The deadline is on the wall clock. kTimedOut when it passes; kNotSupported from a
// private recursive mutex that was not made for it.
int pthread_mutex_timedlock(Mutex* mutex, const timespec& deadline);

}  // namespace QOL_OS
