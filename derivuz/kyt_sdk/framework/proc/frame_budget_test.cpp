#include "derivuz/kyt_sdk/framework/proc/frame_budget.h"

#include <gtest/gtest.h>

namespace kyt_sdk_impl {
namespace {

using namespace std::chrono_literals;

constexpr std::chrono::microseconds kStart = 5h;

TEST(FrameBudget, FollowsTheRateOfPassesEveryFiveMinutes) {
  struct Case {
    const char* behaviour;
    uint32_t passes;  // the last two come at the end of `time`, the others at its beginning
    std::chrono::seconds time;
    uint32_t max_per_second;
    uint32_t budget;
  };
  const Case kCases[] = {
      {"five minutes aren't over", 60000, 299s, 1000, 2000},
      {"two hundred passes a second", 60000, 300s, 1000, 6},
      {"few passes may handle much", 3, 300s, 1000, 100001},
      {"nothing is allowed", 60000, 300s, 0, 1},
      {"a machine that slept for months", 3, 9000000s, 2000, UINT32_MAX},
  };
  for (const Case& c : kCases) {
    SCOPED_TRACE(c.behaviour);
    FrameBudget budget;
    for (uint32_t pass = 2; pass < c.passes; ++pass)
      ASSERT_EQ(budget.get_max_recv_pkg_per_time(kStart, c.max_per_second), 2000u);
    budget.get_max_recv_pkg_per_time(kStart + c.time - 1us, c.max_per_second);
    EXPECT_EQ(budget.get_max_recv_pkg_per_time(kStart + c.time, c.max_per_second), c.budget);
  }
}

TEST(FrameBudget, CountsEachWindowAnew) {
  FrameBudget budget;
  budget.get_max_recv_pkg_per_time(kStart, 1000);
  EXPECT_EQ(budget.get_max_recv_pkg_per_time(kStart + 300s, 1000), 150001u);
  EXPECT_EQ(budget.get_max_recv_pkg_per_time(kStart + 600s, 1000), 300001u);
  EXPECT_EQ(budget.get_max_recv_pkg_per_time(kStart + 899s, 1000), 300001u);
}

TEST(FrameBudget, GrowsAtOnceWhenPassesBecomeRarer) {
  FrameBudget budget;
  auto now = kStart;
  for (; now <= kStart + 300s; now += 1ms) budget.get_max_recv_pkg_per_time(now, 1000);
  EXPECT_EQ(budget.get_max_recv_pkg_per_time(now, 1000), 2u);

  struct Case {
    const char* behaviour;
    std::chrono::microseconds pause;
    uint32_t budget;
  };
  const Case kCases[] = {
      {"a thousand passes a second", 1ms, 2},
      {"thirty passes a second", 33'334us, 34},
      {"two passes a second", 500ms, 501},
      {"after a long pause, no more than for one second", 20s, 1001},
      {"the pass after that has the usual budget", 1ms, 2},
  };
  for (const Case& c : kCases) {
    now += c.pause;
    EXPECT_EQ(budget.get_max_recv_pkg_per_time(now, 1000), c.budget) << c.behaviour;
  }
}

}  // namespace
}  // namespace kyt_sdk_impl
