// A mutex that processes share consists of a native mutex and the lock on a file. The file's lock
// keeps out other processes, but not the other threads of this one: they use the same handle, and
// the system tells only handles apart. So a thread locks the native mutex first, and unlocks it
// last. If a process dies, the system unlocks its file.
#include "commlib/qollib/os/thread/mutex.h"

#include <errno.h>
#include <fcntl.h>
#include <sys/file.h>
#include <sys/mman.h>
#include <unistd.h>

#include <chrono>
#include <thread>

#include "commlib/qollib/os/thread/timed_wait.h"

namespace QOL_OS {
namespace {

bool is_shared(const Mutex& mutex) { return mutex.shared_file != -1; }

// The calling thread holds the native mutex. Unlocks it if the file can't be locked.
int lock_shared_file(Mutex* mutex, int operation) {
  if (mutex->depth > 0 || TEMP_FAILURE_RETRY(::flock(mutex->shared_file, operation)) == 0) {
    ++mutex->depth;
    return 0;
  }
  const int error = errno == EWOULDBLOCK ? kBusy : kInvalid;
  ::pthread_mutex_unlock(&mutex->native);
  return error;
}

bool is_held_elsewhere(int result) { return result == kBusy || result == kWouldBlock; }

}  // namespace

int pthread_mutex_init(Mutex* mutex, const MutexAttribute* attribute) {
  *mutex = Mutex();
  mutex->type_bits = attribute ? attribute->type_bits : 0;
  // Without a name, no other process could find the mutex, so it becomes a private one.
  if (attribute && attribute->shared && !attribute->name.empty()) {
    const std::string path = "/" + attribute->name;
    mutex->shared_file = ::shm_open(path.c_str(), O_RDWR | O_CREAT | O_CLOEXEC, 0600);
    if (!is_shared(*mutex)) return errno;
  }
  pthread_mutexattr_t native;
  ::pthread_mutexattr_init(&native);
  ::pthread_mutexattr_settype(
      &native, mutex->type_bits & kMutexRecursive ? PTHREAD_MUTEX_RECURSIVE : PTHREAD_MUTEX_NORMAL);
  const int result = ::pthread_mutex_init(&mutex->native, &native);
  ::pthread_mutexattr_destroy(&native);
  return result;
}

int pthread_mutex_initex(Mutex* mutex, bool shared, bool recursive, bool timed,
                         const std::string& name) {
  const uint32_t type_bits = (recursive ? kMutexRecursive : 0) | (timed ? kMutexTimed : 0);
  const MutexAttribute attribute{shared, type_bits, name};
  return pthread_mutex_init(mutex, &attribute);
}

int pthread_mutex_destroy(Mutex* mutex) {
  if (is_shared(*mutex)) ::close(mutex->shared_file);
  return ::pthread_mutex_destroy(&mutex->native);
}

int pthread_mutex_lock(Mutex* mutex) {
  const int result = ::pthread_mutex_lock(&mutex->native);
  return result == 0 && is_shared(*mutex) ? lock_shared_file(mutex, LOCK_EX) : result;
}

int pthread_mutex_unlock(Mutex* mutex) {
  if (is_shared(*mutex) && --mutex->depth == 0) ::flock(mutex->shared_file, LOCK_UN);
  return ::pthread_mutex_unlock(&mutex->native);
}

int pthread_mutex_trylock(Mutex* mutex) {
  int result = ::pthread_mutex_trylock(&mutex->native);
  if (result == 0 && is_shared(*mutex)) result = lock_shared_file(mutex, LOCK_EX | LOCK_NB);
  return result == kBusy && !(mutex->type_bits & kMutexRecursive) ? kWouldBlock : result;
}

int pthread_mutex_timedlock(Mutex* mutex, const timespec& deadline) {
  if (!is_shared(*mutex)) {
    if (mutex->type_bits == kMutexRecursive) return kNotSupported;  // made without `timed`
    return wait_result(timed_lock(&mutex->native, wait_deadline(deadline)));
  }
  // File locks know no deadline.
  const auto end = std::chrono::steady_clock::now() + time_left(deadline).duration();
  int result = pthread_mutex_trylock(mutex);
  while (is_held_elsewhere(result)) {
    if (std::chrono::steady_clock::now() >= end) return kTimedOut;
    std::this_thread::sleep_for(std::chrono::milliseconds(1));
    result = pthread_mutex_trylock(mutex);
  }
  return result;
}

}  // namespace QOL_OS
