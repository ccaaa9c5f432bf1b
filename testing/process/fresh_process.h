// Runs part of a test in a process of its own, for what happens only once in a process.
//
//   in_fresh_process([&] { EXPECT_EQ(start_library(), 0); });
//
// No other thread may run when it is called. Failures inside fail the test.
#pragma once

#include <gtest/gtest.h>
#include <stdio.h>
#include <stdlib.h>
#include <sys/wait.h>
#include <unistd.h>

inline int failures_so_far() {
  return testing::UnitTest::GetInstance()->current_test_info()->result()->total_part_count();
}

template <class Body>
void in_fresh_process(Body body) {
  const int failures_before = failures_so_far();
  fflush(nullptr);
  const pid_t child = fork();
  ASSERT_GE(child, 0);
  if (child == 0) {
    body();
    exit(failures_so_far() > failures_before ? 1 : 0);
  }
  int status = 0;
  ASSERT_EQ(waitpid(child, &status, 0), child);
  EXPECT_EQ(status, 0) << "as waitpid() gives it";
}
