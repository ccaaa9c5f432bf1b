/*
 * Moves a clock by hand through two windows and checks which call to count() ends each one.
 */
#include "derivuz/kyt_sdk/base/statistics/rate_window.h"

#include <gtest/gtest.h>

#include "testing/hand_moved_clock.h"

namespace kyt_sdk_impl {
namespace {

using namespace std::chrono_literals;

TEST(RateWindow, EndsWithTheFirstCountAfterFiveSeconds) {
  HandMovedClock clock;
  RateWindow window;
  for (const uint32_t events : {20, 3}) {
    clock.advance(5s);
    // Five seconds aren't more than kSeconds, so these calls, 19 and then 2, return nothing.
    for (uint32_t i = 1; i < events; ++i) EXPECT_FALSE(window.count());
    clock.set_wall(1s);  // changes nothing
    clock.advance(1s);
    const RateWindow::Rate rate = window.count().value();
    EXPECT_EQ(rate.count, events);
    EXPECT_EQ(rate.seconds, 6u);
    EXPECT_EQ(rate.per_second(), events / 6);
  }
}

}  // namespace
}  // namespace kyt_sdk_impl
