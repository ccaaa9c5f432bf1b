#include "derivuz/kyt_sdk/framework/proc/frame_budget.h"

#include <gtest/gtest.h>

namespace kyt_sdk_impl {
namespace {

constexpr int64_t kStart = 1797066193;

TEST(FrameBudget, FollowsTheRateOfPassesEveryFiveMinutes) {
  struct Case {
    const char* behaviour;
    uint32_t passes;  // all at once, but for the last
    int64_t seconds;  // until the last
    uint32_t max_per_second;
    uint32_t budget;
  };
  const Case kCases[] = {
      {"five minutes aren't over", 60000, 299, 1000, 2000},
      {"two hundred passes a second", 60000, 300, 1000, 6},
      {"few passes may handle much", 2, 300, 1000, 150001},
      {"nothing is allowed", 60000, 300, 0, 1},
      {"a machine that slept for months", 2, 9000000, 1000, UINT32_MAX},
      {"the clock went back", 60000, -300, 1000, 2000},
  };
  for (const Case& c : kCases) {
    SCOPED_TRACE(c.behaviour);
    FrameBudget budget;
    for (uint32_t pass = 1; pass < c.passes; ++pass)
      ASSERT_EQ(budget.get_max_recv_pkg_per_time(kStart, c.max_per_second), 2000u);
    EXPECT_EQ(budget.get_max_recv_pkg_per_time(kStart + c.seconds, c.max_per_second), c.budget);
  }
}

TEST(FrameBudget, CountsEachWindowAnew) {
  FrameBudget budget;
  budget.get_max_recv_pkg_per_time(kStart, 1000);
  EXPECT_EQ(budget.get_max_recv_pkg_per_time(kStart + 300, 1000), 150001u);
  EXPECT_EQ(budget.get_max_recv_pkg_per_time(kStart + 600, 1000), 300001u);
  EXPECT_EQ(budget.get_max_recv_pkg_per_time(kStart + 899, 1000), 300001u);
  budget.get_max_recv_pkg_per_time(kStart, 1000);  // the clock went back
  EXPECT_EQ(budget.get_max_recv_pkg_per_time(kStart + 300, 1000), 150001u);
}

}  // namespace
}  // namespace kyt_sdk_impl
