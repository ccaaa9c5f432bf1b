// LogLines: as long as it exists, it gets the lines that would go to the log, each as "LEVEL text".
// Only one can exist at a time.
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

  // Returns the lines that all threads have logged so far.
  std::vector<std::string> lines() const;
  std::string text() const;  // the same lines as one text, each with a line end
};
