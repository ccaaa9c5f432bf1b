#include "commlib/qollib/log.h"

#include <gtest/gtest.h>

#include <string>
#include <vector>

#include "testing/hand_moved_clock.h"
#include "testing/log_lines.h"

namespace {

TEST(LogFront, EvaluatesNothingBelowTheLevel) {
  LogLines log(QOL_LIB::kLogInfo);
  int evaluated = 0;
  QOL_LOG(QOL_LIB::kLogDebug, "%d", ++evaluated);
  QOL_LOG(QOL_LIB::kLogInfo, "%d", ++evaluated);
  EXPECT_EQ(log.lines(), std::vector<std::string>{"3 1"});
}

TEST(LogFront, LimitsALineToOnceInFiveSeconds) {
  LogLines log;
  HandMovedClock clock;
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

}  // namespace
