// Counting semaphores in the manner of POSIX: 0, or -1 with errno.
#pragma once

#include <limits.h>
#include <semaphore.h>
#include <time.h>

#include <cstdint>
#include <string>

namespace QOL_OS {

struct Semaphore {
  sem_t own;  // of one without a name
  sem_t* native = &own;
  uint32_t maximum = SEM_VALUE_MAX;
};

int sem_init(Semaphore* semaphore, bool shared, uint32_t value, uint32_t maximum = SEM_VALUE_MAX);
int sem_destroy(Semaphore* semaphore);

// The semaphore of that name, made with `value` when it is missing; without a name, a
// new one. Null on failure. sem_close() frees it.
Semaphore* sem_open(const char* name, int flags, mode_t mode, uint32_t value,
                    uint32_t maximum = SEM_VALUE_MAX);
int sem_close(Semaphore* semaphore);
int sem_unlink(const char* name);  // not supported: always -1

// Fail rather than exceed the maximum, as long as no two threads post at once.
int sem_post(Semaphore* semaphore);
int sem_post_multiple(Semaphore* semaphore, uint32_t count);

int sem_wait(Semaphore* semaphore);
int sem_trywait(Semaphore* semaphore);  // errno kWouldBlock when no count is free
// The deadline is on the wall clock; errno kTimedOut when it passes.
int sem_timedwait(Semaphore* semaphore, const timespec& deadline);

}  // namespace QOL_OS
