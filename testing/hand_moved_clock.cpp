#include "testing/hand_moved_clock.h"

#include <algorithm>
#include <atomic>
#include <memory>
#include <vector>

using std::chrono::microseconds;

struct HandMovedClock::Source : QOL_OS::ClockSource {
  // All of them, for good: a thread may still read one that has ended.
  static std::vector<std::unique_ptr<Source>>& all() {
    static auto* const sources = new std::vector<std::unique_ptr<Source>>;
    return *sources;
  }

  explicit Source(microseconds look) : look(look) {}

  QOL_Time_Value wall() override { return QOL_Time_Value(microseconds(wall_microseconds)); }
  QOL_Time_Value uptime() override {
    return QOL_Time_Value(microseconds(uptime_microseconds += look.count()));
  }

  const microseconds look;
  std::atomic<int64_t> wall_microseconds{QOL_OS::gettimeofday().seconds() / 300 * 300 *
                                         int64_t{1000000}};
  std::atomic<int64_t> uptime_microseconds{QOL_OS::get_uptime().to_usec()};
  bool has_ended = false;
};

HandMovedClock::HandMovedClock(microseconds look)
    : source_(*Source::all().emplace_back(new Source(look))) {
  QOL_OS::set_clock_source(&source_);
}

// The newest is in force. A fixture may keep one for all the tests of its process.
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
