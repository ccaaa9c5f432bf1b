// PostponedCancellation: while it lives, pthread_cancel() doesn't end this thread. The thread ends
// later, at its next cancellation point.
//
//   const QOL_OS::PostponedCancellation whole;
//   write_line();
//
// Without it, the thread could end at any write to a file, and at many other calls of the system.
// In a destructor, this would end the whole process.
//
// AllowedCancellation is for a call that may never return, made while a PostponedCancellation
// lives. During this call, the thread can be cancelled as if there were no PostponedCancellation.
#pragma once

#include <pthread.h>

#include <utility>

namespace QOL_OS {

class PostponedCancellation {
 public:
  PostponedCancellation() {
    ::pthread_setcancelstate(PTHREAD_CANCEL_DISABLE, &before_);
    if (before_ == PTHREAD_CANCEL_ENABLE) postponed_ = true;
  }
  ~PostponedCancellation() {
    if (before_ == PTHREAD_CANCEL_ENABLE) postponed_ = false;
    ::pthread_setcancelstate(before_, nullptr);
  }
  PostponedCancellation(const PostponedCancellation&) = delete;
  PostponedCancellation& operator=(const PostponedCancellation&) = delete;

 private:
  friend class AllowedCancellation;
  static constinit inline thread_local bool postponed_ = false;

  int before_;
};

class AllowedCancellation {
 public:
  AllowedCancellation() : allowed_(std::exchange(PostponedCancellation::postponed_, false)) {
    if (allowed_) ::pthread_setcancelstate(PTHREAD_CANCEL_ENABLE, nullptr);
  }
  ~AllowedCancellation() {
    if (!allowed_) return;
    ::pthread_setcancelstate(PTHREAD_CANCEL_DISABLE, nullptr);
    PostponedCancellation::postponed_ = true;
  }
  AllowedCancellation(const AllowedCancellation&) = delete;
  AllowedCancellation& operator=(const AllowedCancellation&) = delete;

 private:
  const bool allowed_;
};

}  // namespace QOL_OS
