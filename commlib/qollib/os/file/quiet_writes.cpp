/*
 * Blocks two signals for the calling thread, and at the end swallows those that arose meanwhile
 * before it restores the old mask. An object must end in the thread that made it, since the mask
 * belongs to the thread.
 */
#include "commlib/qollib/os/file/quiet_writes.h"

#include <errno.h>
#include <sys/resource.h>
#include <time.h>

#include <initializer_list>

namespace QOL_OS {

QuietWrites::QuietWrites() {
  sigemptyset(&ours_);
  for (const int signal : {SIGPIPE, SIGXFSZ}) sigaddset(&ours_, signal);
  pthread_sigmask(SIG_BLOCK, &ours_, &blocked_before_);
  // A signal that is pending already is meant for the game, which has blocked it.
  sigset_t pending;
  sigpending(&pending);
  for (const int signal : {SIGPIPE, SIGXFSZ}) {
    if (sigismember(&pending, signal)) sigdelset(&ours_, signal);
  }
}

QuietWrites::~QuietWrites() {
  // The last sigtimedwait() fails with EAGAIN, which would hide the error of the caller's write.
  const int error = errno;
  constexpr timespec kNoWait{};
  while (sigtimedwait(&ours_, nullptr, &kNoWait) > 0 || errno == EINTR) continue;
  pthread_sigmask(SIG_SETMASK, &blocked_before_, nullptr);
  errno = error;
}

bool has_file_size_limit() {
  rlimit limit{};
  return getrlimit(RLIMIT_FSIZE, &limit) == 0 && limit.rlim_cur != RLIM_INFINITY;
}

}  // namespace QOL_OS
