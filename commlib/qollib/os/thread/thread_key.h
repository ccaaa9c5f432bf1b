// Values that each thread has of its own. Where the key can be a variable,
// `thread_local` or thread_own() is plainer.
#pragma once

#include <pthread.h>

#include "commlib/qollib/os/error_number.h"

namespace QOL_OS {

using ThreadKey = pthread_key_t;

inline constexpr ThreadKey kNoThreadKey = -1;  // every operation on it fails

// 0, or -1 with errno when no key is left. `release` gets a thread's value when the
// thread ends. It must be code that stays loaded for as long as the key exists.
inline int pthread_key_create(ThreadKey* key, void (*release)(void*) = nullptr) {
  return posix_result(::pthread_key_create(key, release));
}
inline int pthread_key_delete(ThreadKey key) { return posix_result(::pthread_key_delete(key)); }

// Null until the calling thread sets one.
inline void* pthread_getspecific(ThreadKey key) { return ::pthread_getspecific(key); }
inline int pthread_setspecific(ThreadKey key, const void* value) {
  return posix_result(::pthread_setspecific(key, value));
}

}  // namespace QOL_OS
