/*
 * Checks that kyt_sdk_random() gives distinct numbers within one process, and that processes
 * started at the same clock time do not all draw the same one.
 */
#include "derivuz/kyt_sdk/base/process/random.h"

#include <gtest/gtest.h>

#include <set>

#include "testing/hand_moved_clock.h"
#include "testing/process/child_process.h"
#include "testing/process/fresh_process.h"

using kyt_sdk_impl::kyt_sdk_random;

TEST(Random, DoesNotRepeatItself) {
  std::set<uint32_t> numbers;
  for (int i = 0; i < 10000; ++i) numbers.insert(kyt_sdk_random());
  EXPECT_EQ(numbers.size(), 10000u);
}

// Otherwise a whole cluster would ask the same proxy at the same time.
TEST(Random, DiffersBetweenServersThatStartInTheSameSecond) {
  const HandMovedClock clock;
  in_fresh_process([] {
    std::set<int> numbers;
    for (int server = 0; server < 8; ++server) {
      numbers.insert(ChildProcess([] { return static_cast<int>(kyt_sdk_random() % 100); }).wait());
    }
    // Some of the eight children may share a remainder by chance, so the test asks only that not
    // all eight agree.
    EXPECT_GT(numbers.size(), 1u);
  });
}
