#include "derivuz/kyt_sdk/base/process/guarded.h"

#include <gtest/gtest.h>
#include <pthread.h>
#include <unistd.h>
#include <unwind.h>

#include <thread>

namespace {

// A write is a place where a thread is cancelled.
struct WritesAtItsEnd {
  ~WritesAtItsEnd() { written = write(STDERR_FILENO, "", 0) == 0; }
  bool& written;
};

TEST(Guarded, WorkEndsBeforeItsThreadIsCancelled) {
  bool written = false, goes_on = false;
  std::thread([&] {
    kyt_sdk_impl::guarded([&] {
      const WritesAtItsEnd line{written};
      pthread_cancel(pthread_self());
    });
    pthread_testcancel();
    goes_on = true;
  }).join();
  EXPECT_TRUE(written);
  EXPECT_FALSE(goes_on);
}

// If a game is built with libc++, its callbacks throw exceptions of another runtime.
TEST(Guarded, StopsAnExceptionOfAnotherRuntime) {
  const auto work = [] {
    static _Unwind_Exception foreign = {};
    _Unwind_RaiseException(&foreign);
    return 0;
  };
  EXPECT_EQ(kyt_sdk_impl::guarded(work, -1), -1);
}

}  // namespace
