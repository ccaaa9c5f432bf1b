/*
 * Wraps the system's semaphores, named or not, behind one struct whose native() picks the one in
 * use. The maximum is kept in that struct and checked only when posting, since the system knows no
 * such limit.
 */
#include "commlib/qollib/os/thread/semaphore.h"

#include <errno.h>
#include <fcntl.h>
#include <unistd.h>

#include <memory>

#include "commlib/qollib/os/thread/timed_wait.h"

namespace QOL_OS {

int sem_init(Semaphore* semaphore, bool shared, uint32_t value, uint32_t maximum) {
  semaphore->named = nullptr;
  semaphore->maximum = maximum;
  return ::sem_init(&semaphore->unnamed, shared, value);
}

int sem_destroy(Semaphore* semaphore) { return ::sem_destroy(semaphore->native()); }

Semaphore* sem_open(const char* name, int flags, mode_t mode, uint32_t value, uint32_t maximum) {
  auto semaphore = std::make_unique<Semaphore>();
  if (name) {
    semaphore->maximum = maximum;
    // With O_CREAT, an existing semaphore is opened as it stands, and mode and value are ignored.
    semaphore->named = ::sem_open(("/" + std::string(name)).c_str(), flags | O_CREAT, mode, value);
    if (semaphore->named == SEM_FAILED) return nullptr;
  } else if (sem_init(semaphore.get(), false, value, maximum) != 0) {
    return nullptr;
  }
  return semaphore.release();
}

int sem_close(Semaphore* semaphore) {
  // Frees the struct on return, after the system's semaphore is closed, so only results of
  // sem_open() may come here.
  const std::unique_ptr<Semaphore> owned(semaphore);
  return semaphore->named ? ::sem_close(semaphore->named) : sem_destroy(semaphore);
}

int sem_unlink(const char*) {
  errno = kInvalid;
  return -1;
}

int sem_post(Semaphore* semaphore) { return sem_post_multiple(semaphore, 1); }

int sem_post_multiple(Semaphore* semaphore, uint32_t count) {
  int value = 0;
  ::sem_getvalue(semaphore->native(), &value);
  // Checked before the first post, so a refused call adds nothing. The 64-bit sum can't wrap:
  // 4294967295 + 1 stays above every maximum.
  if (uint64_t{count} + value > semaphore->maximum) {
    errno = EOVERFLOW;
    return -1;
  }
  for (; count > 0; --count) {
    if (::sem_post(semaphore->native()) != 0) return -1;
  }
  return 0;
}

int sem_wait(Semaphore* semaphore) { return TEMP_FAILURE_RETRY(::sem_wait(semaphore->native())); }

int sem_trywait(Semaphore* semaphore) {
  return TEMP_FAILURE_RETRY(::sem_trywait(semaphore->native()));
}

int sem_timedwait(Semaphore* semaphore, const timespec& deadline) {
  // Converted once, outside the retry, so signals that interrupt the wait don't prolong it.
  const timespec until = wait_deadline(deadline);
  const int result = TEMP_FAILURE_RETRY(timed_sem_wait(semaphore->native(), until));
  if (result != 0) errno = wait_result(errno);
  return result;
}

}  // namespace QOL_OS
