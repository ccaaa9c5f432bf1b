// KytSdkOverLoadProTect: how many bytes of each command may pass in a time.
//
//   if (KytSdkOverLoadProTect::instance().stat_and_protect(command, length, 1)) return;  // drop it
//
// Any thread may ask.
#pragma once

#include <cstdint>
#include <map>
#include <mutex>

#include "commlib/qollib/non_copyable.h"
#include "commlib/qollib/os/time/time_value.h"

namespace kyt_sdk_impl {

class KytSdkOverLoadProTect : public QOL_NON_Copyable {
 public:
  static KytSdkOverLoadProTect& instance();

  // Sets how much of a command may pass in a second: for 0, and for a command that nobody sets it
  // for, that is kDefaultThreshold.
  void set_thred(uint32_t command, uint64_t megabits);

  // Counts a frame.
  void stat(uint32_t command, uint64_t bytes, uint32_t window_seconds);

  // Whether more has passed than may.
  bool protect(uint32_t command, uint32_t window_seconds);

  // Counts a frame, and whether it is too much for this second.
  bool stat_and_protect(uint32_t command, uint64_t bytes, uint32_t window_seconds);

  // Forgets, every five minutes, the commands that were silent for so long.
  void on_timer();

 private:
  static constexpr uint64_t kBytesInMegabit = (1 << 20) / 8;
  static constexpr uint64_t kDefaultThreshold = 80 * kBytesInMegabit;

  struct Entry {
    QOL_Time_Value window_start;  // uptime
    uint64_t bytes = 0;
    uint64_t threshold = kDefaultThreshold;
    bool configured = false;
  };

  // The command's entry, begun anew when its window is over.
  Entry& current_entry(uint32_t command, uint32_t window_seconds);

  std::mutex mutex_;
  std::map<uint32_t, Entry> entries_;
  QOL_Time_Value last_cleaning_;
};

}  // namespace kyt_sdk_impl
