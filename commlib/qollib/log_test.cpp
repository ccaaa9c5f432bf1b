/*
 * Checks which log lines come out and which are held back: by level, by time, and when threads
 * compete. LogLines collects the lines with the number of the level in front, and HandMovedClock
 * lets a test decide when time passes.
 */
#include "commlib/qollib/log.h"

#include <gtest/gtest.h>

#include <atomic>
#include <string>
#include <thread>
#include <vector>

#include "testing/hand_moved_clock.h"
#include "testing/log_lines.h"

namespace {

TEST(LogFront, EvaluatesNothingBelowTheLevel) {
  LogLines log(QOL_LIB::kLogInfo);
  int evaluated = 0;
  // `++evaluated` must not run here, or the next line would log 2.
  QOL_LOG(QOL_LIB::kLogDebug, "%d", ++evaluated);
  QOL_LOG(QOL_LIB::kLogInfo, "%d", ++evaluated);
  EXPECT_EQ(log.lines(), std::vector<std::string>{"3 1"}) << "the level, and then the line";
}

TEST(LogFront, LimitsALineToOnceInFiveSeconds) {
  LogLines log;
  HandMovedClock clock;
  // Seconds 1 to 4 and 6 to 9 are dropped. The notice comes just before the line that ends such a
  // gap.
  for (int second = 0; second <= 10; ++second) {
    QOL_LOG_LIMITED(QOL_LIB::kLogError, "second %d", second);
    clock.advance(std::chrono::seconds(1));
  }
  EXPECT_EQ(log.lines(), (std::vector<std::string>{
                             "4 second 0",
                             "4 [TAG:]last 5 second, more log is not print",
                             "4 second 5",
                             "4 [TAG:]last 5 second, more log is not print",
                             "4 second 10",
                         }));
}

TEST(LogFront, WritesALimitedLineOnceWhenThreadsMeet) {
  constexpr int kCallSites = 500000;
  const HandMovedClock clock;  // no time passes
  std::vector<QOL_LIB::LogThrottle> call_sites(kCallSites);
  std::atomic<int> written{0};
  std::vector<std::thread> threads;
  for (int i = 0; i < 4; ++i) {
    // The threads walk the call sites in the same order, so they can meet at each one. The sum
    // counts how often admit() said yes.
    threads.emplace_back([&] {
      uint32_t quiet_seconds;
      for (auto& call_site : call_sites) written += call_site.admit(&quiet_seconds);
    });
  }
  for (std::thread& thread : threads) thread.join();
  EXPECT_EQ(written, kCallSites);
}

}  // namespace
