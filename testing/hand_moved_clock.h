// HandMovedClock: as long as it exists, time stands still until the test moves it.
//
//   HandMovedClock clock;
//   clock.advance(std::chrono::seconds(5));
//
// The library's statistics start again from 0 at every full five minutes of the wall clock. This
// clock begins at such a time, so a test that moves it by less than five minutes never meets the
// next one by chance.
#pragma once

#include <chrono>

#include "commlib/qollib/non_copyable.h"
#include "commlib/qollib/os/time/clock.h"

class HandMovedClock : public QOL_NON_Copyable {
 public:
  // Each time that somebody reads the uptime, it moves on by `each_look`. So a loop that waits for
  // a deadline comes to its end.
  explicit HandMovedClock(std::chrono::microseconds each_look = {});
  ~HandMovedClock();

  // Moves both clocks forward.
  void advance(std::chrono::microseconds by);

  // Sets only the wall clock, forwards or backwards, as an administrator can.
  void set_wall(std::chrono::seconds since_1970);

  QOL_Time_Value wall() const;
  QOL_Time_Value uptime() const;

 private:
  struct Source;

  Source& source_;
};
