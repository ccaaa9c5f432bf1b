#include "testing/hand_moved_clock.h"

#include <algorithm>
#include <atomic>
#include <memory>
#include <vector>

using std::chrono::microseconds;

struct HandMovedClock::Source : QOL_OS::ClockSource {
  // All sources ever made. None is deleted, as a thread may still read the clock of a test that has
  // ended.
  static std::vector<std::unique_ptr<Source>>& all() {
    static auto* const sources = new std::vector<std::unique_ptr<Source>>;
    return *sources;
  }

  explicit Source(microseconds each_look) : each_look(each_look) {}

  QOL_Time_Value wall() override { return QOL_Time_Value(microseconds(wall_microseconds)); }
  QOL_Time_Value uptime() override {
    return QOL_Time_Value(microseconds(uptime_microseconds += each_look.count()));
  }

  const microseconds each_look;
  std::atomic<int64_t> wall_microseconds{QOL_OS::gettimeofday().seconds() / 300 * 300 *
                                         int64_t{1000000}};
  std::atomic<int64_t> uptime_microseconds{QOL_OS::get_uptime().to_usec()};
  bool has_ended = false;
};

HandMovedClock::HandMovedClock(microseconds each_look)
    : source_(*Source::all().emplace_back(new Source(each_look))) {
  QOL_OS::set_clock_source(&source_);
}

// A fixture may keep a clock for all tests of its process, while a test has one of its own. The
// newest clock that still exists is in force.
HandMovedClock::~HandMovedClock() {
  source_.has_ended = true;
  const auto& all = Source::all();
  const auto next =
      std::find_if(all.rbegin(), all.rend(), [](const auto& source) { return !source->has_ended; });
  QOL_OS::set_clock_source(next == all.rend() ? nullptr : next->get());
}

void HandMovedClock::advance(microseconds by) {
  source_.wall_microseconds += by.count();
  source_.uptime_microseconds += by.count();
}

void HandMovedClock::set_wall(std::chrono::seconds since_1970) {
  source_.wall_microseconds = microseconds(since_1970).count();
}

QOL_Time_Value HandMovedClock::wall() const { return source_.wall(); }

QOL_Time_Value HandMovedClock::uptime() const { return source_.uptime(); }
