// Thread keys: under one key, each thread keeps a value of its own. They are for keys that are made
// while the program runs, one for each object, say. Otherwise, `thread_local` or thread_own() is
// plainer.
#pragma once

#include <pthread.h>

#include "commlib/qollib/os/error_number.h"

namespace QOL_OS {

using ThreadKey = pthread_key_t;

inline constexpr ThreadKey kNoThreadKey = -1;  // every operation on it fails

// Returns 0, or -1 with errno if the system has no key left. When a thread ends, `release` is
// called with its value, unless that is null. So the code of `release` must stay loaded for as long
// as the key exists.
inline int pthread_key_create(ThreadKey* key, void (*release)(void*) = nullptr) {
  return posix_result(::pthread_key_create(key, release));
}
inline int pthread_key_delete(ThreadKey key) { return posix_result(::pthread_key_delete(key)); }

// Returns the calling thread's value, or null if it has not set one.
inline void* pthread_getspecific(ThreadKey key) { return ::pthread_getspecific(key); }
inline int pthread_setspecific(ThreadKey key, const void* value) {
  return posix_result(::pthread_setspecific(key, value));
}

}  // namespace QOL_OS
