// Spin locks, which are ordinary mutexes here. As long as threads don't contend for it, a mutex is
// as cheap as a real spin lock. When they do, the waiting thread sleeps, and doesn't burn a core of
// the game.
#pragma once

#include "commlib/qollib/os/thread/mutex.h"

namespace QOL_OS {

using SpinLock = Mutex;

inline int pthread_spin_init(SpinLock* lock, bool shared, const std::string& name = "") {
  return pthread_mutex_initex(lock, shared, /*recursive=*/true, /*timed=*/false, name);
}
inline int pthread_spin_lock(SpinLock* lock) { return pthread_mutex_lock(lock); }
inline int pthread_spin_trylock(SpinLock* lock) { return pthread_mutex_trylock(lock); }
inline int pthread_spin_unlock(SpinLock* lock) { return pthread_mutex_unlock(lock); }
inline int pthread_spin_destroy(SpinLock* lock) { return pthread_mutex_destroy(lock); }

}  // namespace QOL_OS
