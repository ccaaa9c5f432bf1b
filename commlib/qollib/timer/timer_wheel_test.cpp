#include "commlib/qollib/timer/timer_wheel.h"

#include <gtest/gtest.h>

#include <functional>
#include <stdexcept>
#include <vector>

#include "testing/hand_moved_clock.h"
#include "testing/log_lines.h"

namespace {

using namespace std::chrono_literals;
using Mode = QOL_Timer_Queue::TriggerMode;

struct Handler : QOL_Timer_Handler {
  int handle_timeout(const QOL_Time_Value& now, const void* argument) override {
    last_time = now;
    last_argument = argument;
    if (action) action();
    return 0;
  }
  int handle_close() override { return ++closes; }

  std::function<void()> action;
  QOL_Time_Value last_time;
  const void* last_argument = nullptr;
  int closes = 0;
};

class TimerWheel : public testing::Test {
 protected:
  int arm(std::chrono::milliseconds delay, std::chrono::milliseconds interval = 0ms) {
    return wheel_.schedule_timer(&handler_, this, QOL_Time_Value(delay), QOL_Time_Value(interval));
  }
  size_t fired_after(std::chrono::milliseconds time) {
    clock_.advance(time);
    return wheel_.expire();
  }

  HandMovedClock clock_;
  Handler handler_;
  QOL_Timer_Wheel wheel_{4, 1s, 100ms, Mode::kMonotonic, /*grows=*/true};
};

TEST_F(TimerWheel, FiresWhenTheClockReachesATimersSlot) {
  const struct {
    const char* behaviour;
    std::chrono::milliseconds delay, interval;
    std::vector<std::pair<std::chrono::milliseconds, size_t>> steps;  // time passed, timers fired
  } kCases[] = {
      {"once", 250ms, 0ms, {{199ms, 0}, {1ms, 1}, {10s, 0}}},
      {"at once", 0ms, 0ms, {{0ms, 1}, {0ms, 0}}},
      {"a period counts from the call before", 1s, 1s, {{5500ms, 1}, {900ms, 0}, {100ms, 1}}},
      {"a period below the precision", 1ms, 1ms, {{0ms, 1}, {99ms, 0}, {1ms, 1}, {1h, 1}}},
      {"longer than a turn", 150min, 0ms, {{1h, 0}, {1h, 0}, {29min, 0}, {1min, 1}}},
  };
  for (const auto& c : kCases) {
    arm(c.delay, c.interval);
    for (const auto& [time, fired] : c.steps) {
      EXPECT_EQ(fired_after(time), fired) << c.behaviour << ", after " << time.count();
    }
    EXPECT_EQ(wheel_.cancel_timer(&handler_), c.interval > 0ms ? 0 : -1) << c.behaviour;
  }
  EXPECT_EQ(handler_.last_time, clock_.wall());
  EXPECT_EQ(handler_.last_argument, this);
}

TEST_F(TimerWheel, AFewLongSlotsFireATimerNoEarlier) {
  QOL_Timer_Wheel wheel(1, 1h, 10min, Mode::kMonotonic, /*grows=*/false);
  for (const std::chrono::minutes delay : {50min, 70min, 130min, 600min}) {
    wheel.schedule_timer(&handler_, nullptr, QOL_Time_Value(delay));
    std::chrono::minutes passed(0);
    for (; wheel.expire() == 0; passed += 1min) clock_.advance(1min);
    EXPECT_EQ(passed, delay);
  }
}

TEST_F(TimerWheel, ATimerArmedByAHandlerWaitsForTheNextSlot) {
  const int first = arm(0ms, 1s);
  handler_.action = [&] {
    wheel_.cancel_timer(first);
    EXPECT_EQ(arm(0ms), first) << "the id is free again";
    EXPECT_EQ(wheel_.expire(), 0u);
  };
  EXPECT_EQ(fired_after(0ms), 1u);
  EXPECT_EQ(fired_after(99ms), 0u);
  EXPECT_EQ(fired_after(1ms), 1u);
}

TEST_F(TimerWheel, WhatAHandlerCancelsNeverFires) {
  arm(100ms);
  arm(100ms, 100ms);
  arm(1h + 200ms);  // in the same slot, and set aside before the others fire
  handler_.action = [&] { wheel_.cancel_timer(&handler_); };
  EXPECT_EQ(fired_after(100ms), 1u);
  EXPECT_EQ(wheel_.size(), 0u);
  EXPECT_EQ(fired_after(1h) + fired_after(1h), 0u);
}

TEST_F(TimerWheel, AHandlerThatThrowsHoldsNobodyUp) {
  Handler failing;
  failing.action = [] { throw std::runtime_error("every time"); };
  wheel_.schedule_timer(&failing, nullptr, QOL_Time_Value(1), QOL_Time_Value(10));
  arm(2s);
  EXPECT_THROW(fired_after(2s), std::runtime_error);
  EXPECT_EQ(fired_after(0s), 1u);
  EXPECT_THROW(fired_after(10s), std::runtime_error) << "its next period";
}

TEST_F(TimerWheel, GrowsOnlyWhenItMay) {
  for (int id = 0; id < 6; ++id) EXPECT_EQ(arm(1s), id);
  handler_.action = [&] {
    for (int i = 0; i < 2000; ++i) arm(1min);
  };
  EXPECT_EQ(fired_after(1s), 6u);
  EXPECT_EQ(wheel_.size(), 12000u);

  QOL_Timer_Wheel fixed(1, 1h, 100ms, Mode::kMonotonic, /*grows=*/false);
  EXPECT_EQ(fixed.schedule_timer(&handler_, nullptr, QOL_Time_Value(1)), 0);
  EXPECT_EQ(fixed.schedule_timer(&handler_, nullptr, QOL_Time_Value(1)), -1);
  for (const int id : {-1, 1}) EXPECT_EQ(fixed.cancel_timer(id), -1);
  EXPECT_EQ(fixed.cancel_timer(0), 0);
  EXPECT_EQ(fixed.cancel_timer(0), -1);
}

TEST_F(TimerWheel, TellsWhatIsNextAndClosesEachTimer) {
  QOL_Time_Value time;
  EXPECT_EQ(wheel_.time_to_next_timer(&time), -1);
  arm(5s);
  arm(1250ms);
  arm(1h + 500ms);  // in an earlier slot, for the next turn of the wheel
  EXPECT_EQ(wheel_.time_to_next_timer(&time), 0);
  EXPECT_EQ(time, QOL_Time_Value(1250ms));
  clock_.advance(2s);
  EXPECT_EQ(wheel_.time_to_next_timer(&time), 0);
  EXPECT_EQ(time, QOL_Time_Value());

  wheel_.close();
  EXPECT_EQ(handler_.closes, 3);
  EXPECT_EQ(wheel_.size(), 3u);
}

TEST_F(TimerWheel, LosesNoTimerWhenTheWallClockJumps) {
  for (const auto& [jump, line] : {std::pair{-10s, "4 [TAG:][qollib] QOL_Timer_Wheel error."},
                                   std::pair{7200s, "5 [TAG:][qollib] QOL_Timer_Wheel alert."}}) {
    const LogLines log;
    clock_.set_wall(1000000s);
    QOL_Timer_Wheel wheel(1, 1h, 100ms, Mode::kWallClock, false);
    wheel.schedule_timer(&handler_, nullptr, QOL_Time_Value(1));
    clock_.set_wall(1000000s + jump);
    EXPECT_EQ(wheel.expire(), 0u);
    EXPECT_TRUE(log.lines().at(0).starts_with(line));
    clock_.advance(11s);
    EXPECT_EQ(wheel.expire(), 1u);
  }
}

TEST_F(TimerWheel, RefusesAPrecisionOfNothing) {
  const LogLines log;
  QOL_Timer_Wheel wheel(4, 1h, 0ms, Mode::kMonotonic, true);
  EXPECT_EQ(log.lines().at(0), "4 [TAG:][qollib] QOL_Timer_Wheel::initiate fail.");
  EXPECT_EQ(wheel.schedule_timer(&handler_, nullptr, QOL_Time_Value(1)), -1);
  EXPECT_EQ(wheel.expire(), 0u);
}

}  // namespace
