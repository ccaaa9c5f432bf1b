// Runs part of a test in a process of its own, to test what can happen only once in a process.
//
//   in_fresh_process([&] { EXPECT_EQ(start_library(), 0); });
//
// No other thread may run when it is called. An EXPECT that fails in there fails the test.
#pragma once

#include <gtest/gtest.h>
#include <stdio.h>
#include <stdlib.h>
#include <sys/wait.h>
#include <unistd.h>

#include <string>

inline const testing::TestInfo& running_test() {
  return *testing::UnitTest::GetInstance()->current_test_info();
}

inline int failures_so_far() { return running_test().result()->total_part_count(); }

template <class Body>
void in_forked_process(Body body) {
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

// Starts this program anew, and has it run only the current test. A test may call
// in_fresh_process() several times: the new program runs all of these calls, so the first one
// starts it and the others do nothing. A property of the test remembers that, so such a test must
// record no other property.
inline void run_test_alone() {
  const testing::TestInfo& test = running_test();
  if (test.result()->test_property_count() > 0) return;
  testing::Test::RecordProperty("run", "alone");
  const std::string filter =
      std::string("--gtest_filter=") + test.test_suite_name() + "." + test.name();
  in_forked_process([&] {
    execl("/proc/self/exe", "test", filter.c_str(), "--gtest_brief=1", nullptr);
    _exit(1);
  });
}

// Other tests may have run in this process before, and what they did stays in a fork. Then the test
// starts again in a new process.
template <class Body>
void in_fresh_process(Body body) {
  if (testing::UnitTest::GetInstance()->test_to_run_count() > 1) return run_test_alone();
  in_forked_process(body);
}
