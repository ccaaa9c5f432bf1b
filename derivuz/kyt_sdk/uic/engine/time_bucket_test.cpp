/*
 * Checks the edges of the steps: 10 stays 10, 11 rises to 20, and 10001 is above the last step.
 */
#include "derivuz/kyt_sdk/uic/engine/time_bucket.h"

#include <gtest/gtest.h>

namespace {

TEST(TimeBucket, IsTheFirstStepThatIsNotBelow) {
  const struct {
    uint64_t duration;
    uint32_t bucket;
  } cases[] = {{0, 10}, {10, 10}, {11, 20}, {120, 125}, {10000, 10000}, {10001, 9999999}};
  for (const auto& test : cases) {
    EXPECT_EQ(kyt_sdk_impl::get_time_bucket(test.duration), test.bucket) << test.duration;
  }
}

}  // namespace
