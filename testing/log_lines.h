// LogLines: while it lives, the log's lines come here, each as "LEVEL text".
//
//   LogLines log;
//   EXPECT_EQ(log.lines(), std::vector<std::string>{"4 no room"});
#pragma once

#include <string>
#include <vector>

#include "commlib/qollib/log.h"

class LogLines {
 public:
  explicit LogLines(int lowest_level = QOL_LIB::kLogTrace);
  ~LogLines();

  // The lines so far, of all threads.
  std::vector<std::string> lines() const;
  std::string text() const;  // all of them, each with a line end
};
