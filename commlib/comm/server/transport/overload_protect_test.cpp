/*
 * Checks the overload protection against a clock that is moved by hand. The fixture sets a default
 * threshold of 10 requests a second. pass() moves the clock, the time cache and the sweep
 * together, and passed_of_200() sends a burst and tells how many got through. No test moves the
 * clock during a burst, so the expected numbers are exact.
 */
#include "commlib/comm/server/transport/overload_protect.h"

#include <gtest/gtest.h>

#include "commlib/comm/protocol/framework_config.ksb.h"
#include "commlib/comm/server/testing/counted_statistics.h"
#include "commlib/comm/time_cache.h"
#include "testing/hand_moved_clock.h"

namespace {

using namespace std::chrono_literals;

class Overload : public testing::Test {
 protected:
  Overload() {
    protection_.set_default_threshold(10);
    // Gives the time cache its first value and makes the first sweep, from which the five minutes
    // count.
    pass(0s);
  }

  // Moves the clock, and then does what a server's timer does.
  void pass(std::chrono::microseconds time) {
    clock_.advance(time);
    Comm_Time_Cache::instance().update_time(clock_.wall());
    protection_.on_timer(clock_.wall());
  }

  int passed_of_200(uint32_t app = 7, uint32_t window = 1, uint32_t main_cmd = 5) {
    int passed = 0;
    for (int i = 0; i < 200; ++i) passed += !protection_.stat_and_protect(main_cmd, 6, app, window);
    return passed;
  }

  HandMovedClock clock_;
  CountedStatistics counted_;
  Comm_OverLoad_ProTect protection_;
};

TEST_F(Overload, AWindowLetsItsShareThrough) {
  EXPECT_EQ(passed_of_200(), 10);
  EXPECT_EQ(counted_.of(comm::kStatRequests, 7, 500006), 200u);
  EXPECT_EQ(counted_.of(comm::kStatRequestsRefused, 7, 500006), 190u);
  pass(1s);
  EXPECT_EQ(passed_of_200(), 0);
  pass(1us);
  EXPECT_EQ(passed_of_200(), 10);
  EXPECT_EQ(passed_of_200(8, 3), 30) << "another app, and three seconds";
}

TEST_F(Overload, AHighThresholdInALongWindowLetsAllThrough) {
  protection_.set_default_threshold(1u << 31);
  EXPECT_EQ(passed_of_200(7, /*window=*/2), 200) << "the product needs more than 32 bits";
}

TEST_F(Overload, AClockThatIsSetBackBeginsANewWindow) {
  passed_of_200();
  clock_.set_wall(std::chrono::seconds(clock_.wall().seconds() - 10));
  pass(0s);
  EXPECT_EQ(passed_of_200(), 10);
}

TEST_F(Overload, AKeysOwnThresholdComesBeforeItsCommandsAndTheDefault) {
  const auto config = std::make_unique<OverLoadConf>();
  config->construct();
  config->overload_num_thred_ = 20;
  for (const auto& [app, threshold] : {std::pair{0, 100}, {0, 110}, {8, 50}}) {
    auto& entry = config->cmd_overload_num_conf_[config->cmd_overload_num_cnt_++];
    entry.main_cmd_ = 5;
    entry.classify_cmd_ = 6;
    entry.app_id_ = app;
    entry.overload_num_thred_ = threshold;
  }
  // Leaves app 7 with a full count and threshold 10, which configure() must forget for the 100
  // below.
  passed_of_200();
  protection_.configure(*config);
  EXPECT_EQ(passed_of_200(8), 50);
  EXPECT_EQ(passed_of_200(7), 100);
  EXPECT_EQ(passed_of_200(7, 1, 4), 20);
}

TEST_F(Overload, EveryFiveMinutesIdleKeysAreForgotten) {
  // get_overload_stat() creates a missing key, so only the count tells whether it was known.
  const auto is_known = [&](uint32_t app) {
    return protection_.get_overload_stat(5, 6, app).count > 0;
  };
  protection_.set_threshold(5, 6, 1, 10);
  passed_of_200(1);
  passed_of_200(2);
  pass(300s);
  passed_of_200(3);
  EXPECT_TRUE(is_known(2));
  pass(1s);
  EXPECT_TRUE(is_known(1)) << "configured";
  EXPECT_FALSE(is_known(2));
  // The last sweep was at 301 seconds and it is now 601: exactly 300 have passed, which is not
  // enough.
  pass(300s);
  EXPECT_TRUE(is_known(3)) << "idle, but the next pass is not yet due";
}

TEST_F(Overload, AKeyIsNotForgottenWithinALongWindow) {
  constexpr uint32_t kTenMinutes = 600;
  // 6000 requests are the whole share of 10 a second for 600 seconds, so the next one is refused.
  for (int i = 0; i < 10 * 600; ++i) protection_.stat_num(5, 6, 7, kTenMinutes);
  pass(301s);
  EXPECT_EQ(passed_of_200(7, kTenMinutes), 0);
  // At 601 seconds no sweep is due, so it is current_window() that resets the count.
  pass(300s);
  EXPECT_EQ(passed_of_200(7, kTenMinutes), 200) << "the next window";
}

}  // namespace
