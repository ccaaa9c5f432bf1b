// Counting semaphores in the manner of POSIX: operations return 0, or -1 with errno.
#pragma once

#include <limits.h>
#include <semaphore.h>
#include <time.h>

#include <cstdint>
#include <string>

namespace QOL_OS {

struct Semaphore {
  sem_t* native() { return named ? named : &unnamed; }

  sem_t unnamed;
  sem_t* named = nullptr;  // null if the semaphore has no name
  uint32_t maximum = SEM_VALUE_MAX;
};

// With `shared`, all processes that share the memory of `semaphore` can use it.
int sem_init(Semaphore* semaphore, bool shared, uint32_t value, uint32_t maximum = SEM_VALUE_MAX);
int sem_destroy(Semaphore* semaphore);

// Opens the semaphore of that name, and makes it with the count `value` if it is missing. Without a
// name, it makes a new one. Returns null on failure. sem_close() frees the result.
Semaphore* sem_open(const char* name, int flags, mode_t mode, uint32_t value,
                    uint32_t maximum = SEM_VALUE_MAX);
int sem_close(Semaphore* semaphore);
int sem_unlink(const char* name);  // always -1: a named semaphore stays until the system restarts

// Fail if the count would exceed the maximum. Two threads that post at once may still exceed it.
int sem_post(Semaphore* semaphore);
int sem_post_multiple(Semaphore* semaphore, uint32_t count);

int sem_wait(Semaphore* semaphore);
int sem_trywait(Semaphore* semaphore);  // fails with kWouldBlock if no count is left
// The deadline is on the wall clock. Fails with kTimedOut if it passes.
int sem_timedwait(Semaphore* semaphore, const timespec& deadline);

}  // namespace QOL_OS
