// The steps in which the text check reports how long something took.
#pragma once

#include <algorithm>
#include <cstdint>
#include <iterator>

namespace kyt_sdk_impl {

// Returns the first step that isn't below the duration, or 9999999 if all steps are below it. Some
// statistics and bills count in milliseconds, others in microseconds.
inline uint32_t get_time_bucket(uint64_t duration) {
  static constexpr uint32_t kSteps[] = {
      10,  20,  30,  50,  80,  100, 125, 150,  175,  200,  250,  300,  325,  350,  375,  400,  425,
      450, 475, 500, 600, 700, 800, 900, 1000, 2000, 3000, 4000, 5000, 6000, 7000, 8000, 10000};
  const auto step = std::lower_bound(std::begin(kSteps), std::end(kSteps), duration);
  return step == std::end(kSteps) ? 9999999 : *step;
}

}  // namespace kyt_sdk_impl
