// PostponedCancellation: while it lives, pthread_cancel() doesn't end this thread. The thread ends
// later, at its next cancellation point.
//
//   const QOL_OS::PostponedCancellation whole;
//   write_line();
//
// Without it, the thread could end at any write to a file, and at many other calls of the system.
// If a destructor makes such a call, that ends the whole process.
#pragma once

#include <pthread.h>

namespace QOL_OS {

class PostponedCancellation {
 public:
  PostponedCancellation() { ::pthread_setcancelstate(PTHREAD_CANCEL_DISABLE, &before_); }
  ~PostponedCancellation() { ::pthread_setcancelstate(before_, nullptr); }
  PostponedCancellation(const PostponedCancellation&) = delete;
  PostponedCancellation& operator=(const PostponedCancellation&) = delete;

 private:
  int before_;
};

// A cancellation point: ends this thread if somebody has cancelled it.
inline void end_if_cancelled() { ::pthread_testcancel(); }

}  // namespace QOL_OS
