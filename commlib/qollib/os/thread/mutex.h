// Mutexes in the manner of POSIX: every operation returns 0 or an error number. They are for the
// locks of thread/locks/, and for processes that share a mutex by its name. Other code takes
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

// The bits of type_bits. Callers may pass them as numbers, so they never change.
inline constexpr uint32_t kMutexRecursive = 8;
inline constexpr uint32_t kMutexTimed = 0x100000;

struct Mutex {
  uint32_t type_bits = 0;
  pthread_mutex_t native = PTHREAD_MUTEX_INITIALIZER;

  int shared_file = -1;  // processes that share the mutex contend for this file's lock
  int32_t depth = 0;     // how often the holder of a shared mutex has locked it
};

struct MutexAttribute {
  bool shared = false;  // with other processes that give the same name; needs a name
  uint32_t type_bits = kMutexRecursive;
  std::string name;
};

// Without an attribute, the mutex is private, and neither recursive nor timed.
int pthread_mutex_init(Mutex* mutex, const MutexAttribute* attribute = nullptr);
int pthread_mutex_initex(Mutex* mutex, bool shared, bool recursive, bool timed,
                         const std::string& name = "");
int pthread_mutex_destroy(Mutex* mutex);

// If a process dies while it holds a shared mutex, the mutex is free again, as soon as the children
// that the process has forked are gone, too.
int pthread_mutex_lock(Mutex* mutex);
int pthread_mutex_unlock(Mutex* mutex);

// If the mutex is held, returns kBusy, or kWouldBlock if it is not recursive.
int pthread_mutex_trylock(Mutex* mutex);

// The deadline is on the wall clock. Returns kTimedOut if it passes. For a private recursive mutex
// that was made without `timed`, returns kNotSupported: callers may rely on that. Other mutexes
// need no `timed`.
int pthread_mutex_timedlock(Mutex* mutex, const timespec& deadline);

}  // namespace QOL_OS
