/*
 * Starts three tasks in two groups and checks that waiting for one group leaves the other on the
 * list.
 */
#include "commlib/qollib/thread/thread_join_list.h"

#include <gtest/gtest.h>

#include <latch>

namespace {

class WaitingTask : public Qol_Thread_Task {
 public:
  int32_t svc() override {
    may_end_.wait();
    ended_ = true;
    return 0;
  }
  std::latch may_end_{1};
  // A plain bool is enough, because the test reads it only after the thread was joined.
  bool ended_ = false;
};

TEST(ThreadJoinList, JoinsAGroupAndLeavesTheOthers) {
  QOL_Thread_Join_List* const list = QOL_Thread_Join_List::instance();
  WaitingTask tasks[3];
  const int32_t groups[] = {7, 8, 7};
  for (int i = 0; i < 3; ++i) {
    ASSERT_EQ(tasks[i].start_thread(groups[i]), 0);
    list->add(tasks[i]);
  }

  tasks[0].may_end_.count_down();
  tasks[2].may_end_.count_down();
  list->wait_group(7);  // would never end if it waited for the second
  EXPECT_TRUE(tasks[0].ended_ && tasks[2].ended_);
  // The list joined through its own copy of the thread handle, and the task still has one.
  EXPECT_EQ(tasks[0].join_thread(), 0) << "a second join";

  tasks[1].may_end_.count_down();
  list->wait_all();
  EXPECT_TRUE(tasks[1].ended_);
}

}  // namespace
