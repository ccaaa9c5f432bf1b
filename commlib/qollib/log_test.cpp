#include "commlib/qollib/log.h"

#include <gtest/gtest.h>

#include <string>
#include <vector>

#include "testing/hand_moved_clock.h"

namespace {

std::vector<std::string> lines;

void keep_line(int level, const char* format, va_list arguments) {
  char text[256];
  vsnprintf(text, sizeof(text), format, arguments);
  lines.push_back(std::to_string(level) + " " + text);
}

class LogFront : public testing::Test {
 protected:
  LogFront() {
    lines.clear();
    QOL_LIB::set_log_sink(keep_line, QOL_LIB::kLogInfo);
  }
  ~LogFront() override { QOL_LIB::set_log_sink(nullptr, QOL_LIB::kLogOff); }
};

TEST_F(LogFront, EvaluatesNothingBelowTheLevel) {
  int evaluated = 0;
  QOL_LOG(QOL_LIB::kLogDebug, "%d", ++evaluated);
  QOL_LOG(QOL_LIB::kLogInfo, "%d", ++evaluated);
  EXPECT_EQ(lines, std::vector<std::string>{"3 1"});
}

TEST_F(LogFront, LimitsALineToOnceInFiveSeconds) {
  HandMovedClock clock;
  for (int second = 0; second <= 10; ++second) {
    QOL_LOG_LIMITED(QOL_LIB::kLogError, "second %d", second);
    clock.advance(std::chrono::seconds(1));
  }
  EXPECT_EQ(lines, (std::vector<std::string>{
                       "4 second 0",
                       "4 [TAG:]last 5 second, more log is not print",
                       "4 second 5",
                       "4 [TAG:]last 5 second, more log is not print",
                       "4 second 10",
                   }));
}

}  // namespace
