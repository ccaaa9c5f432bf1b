/*
 * Checks that each thread gets its own object and that it is deleted by the time the thread has
 * been joined, even if it was made during the thread's end.
 */
#include "commlib/qollib/thread/thread_own.h"

#include <gtest/gtest.h>

#include <atomic>
#include <thread>

namespace {

using QOL_LIB::thread_own;

std::atomic<int> alive{0};

struct Counted {
  Counted() { ++alive; }
  ~Counted() { --alive; }
  int number = 0;
};

TEST(ThreadOwn, EachThreadHasOneUntilItEnds) {
  std::thread([] {
    thread_own<Counted>().number = 1;
    std::thread([] { EXPECT_EQ(thread_own<Counted>().number, 0); }).join();
    EXPECT_EQ(thread_own<Counted>().number, 1);
    EXPECT_EQ(alive, 1);
  }).join();
  EXPECT_EQ(alive, 0);
}

TEST(ThreadOwn, AnObjectMadeWhileTheThreadEndsIsDeletedToo) {
  struct LateUser {
    // The Counted with number 1 is gone by then, so this call makes a fresh one that holds 0.
    ~LateUser() { EXPECT_EQ(thread_own<Counted>().number, 0); }
  };
  std::thread([] {
    thread_own<LateUser>();
    thread_own<Counted>().number = 1;  // deleted before the LateUser, which asks for another one
  }).join();
  EXPECT_EQ(alive, 0);
}

}  // namespace
