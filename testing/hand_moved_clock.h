// HandMovedClock: while it lives, time stands still until the test moves it.
//
//   HandMovedClock clock;
//   clock.advance(std::chrono::seconds(5));
//
// The wall clock begins at a full five minutes. So the statistics, which start again from 0 at the
// next, do that when the test says, whenever it is run.
#pragma once

#include <chrono>

#include "commlib/qollib/non_copyable.h"
#include "commlib/qollib/os/time/clock.h"

class HandMovedClock : public QOL_NON_Copyable {
 public:
  // Each look at the uptime takes so long.
  explicit HandMovedClock(std::chrono::microseconds look = {});
  ~HandMovedClock();

  // Moves both clocks forward.
  void advance(std::chrono::microseconds by);

  // Sets the wall clock alone, as an administrator would: also backwards.
  void set_wall(std::chrono::seconds since_1970);

  QOL_Time_Value wall() const;
  QOL_Time_Value uptime() const;

 private:
  struct Source;

  Source& source_;
};
