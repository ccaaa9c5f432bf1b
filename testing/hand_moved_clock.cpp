#include "testing/hand_moved_clock.h"

#include <vector>

namespace {

// The newest is in force. A fixture may keep one for all the tests of its process.
std::vector<HandMovedClock*>& clocks() {
  static auto* const all = new std::vector<HandMovedClock*>;
  return *all;
}

}  // namespace

HandMovedClock::HandMovedClock()
    : wall_microseconds_(QOL_OS::gettimeofday().seconds() / 300 * 300 * int64_t{1000000}),
      uptime_microseconds_(QOL_OS::get_uptime().to_usec()) {
  clocks().push_back(this);
  QOL_OS::set_clock_source(this);
}

HandMovedClock::~HandMovedClock() {
  std::erase(clocks(), this);
  QOL_OS::set_clock_source(clocks().empty() ? nullptr : clocks().back());
}

void HandMovedClock::advance(std::chrono::microseconds by) {
  wall_microseconds_ += by.count();
  uptime_microseconds_ += by.count();
}

void HandMovedClock::set_wall(std::chrono::seconds since_1970) {
  wall_microseconds_ = std::chrono::microseconds(since_1970).count();
}

QOL_Time_Value HandMovedClock::wall() {
  return QOL_Time_Value(std::chrono::microseconds(wall_microseconds_));
}

QOL_Time_Value HandMovedClock::uptime() {
  return QOL_Time_Value(std::chrono::microseconds(uptime_microseconds_));
}
