#include "commlib/qollib/os/time/sleep.h"

#include <gtest/gtest.h>

namespace {

TEST(Sleep, TakesAtLeastTheWholeMilliseconds) {
  const auto start = std::chrono::steady_clock::now();
  EXPECT_EQ(QOL_OS::usleep(2999), 0);
  EXPECT_EQ(QOL_OS::sleep(QOL_Time_Value(0, 3000)), 0);
  EXPECT_GE(std::chrono::steady_clock::now() - start, std::chrono::milliseconds(5));
}

}  // namespace
