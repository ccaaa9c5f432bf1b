// KytSdkOverLoadProTect counts the bytes of the frames with each command, and tells when more have
// passed than allowed.
//
//   if (KytSdkOverLoadProTect::instance().stat_and_protect(command, length, 1)) return;  // drop it
//
// So far the library drops no frames for this: see overload_protect_for_vaj_yufsdk() in
// io_helper.h. Any thread may call these functions.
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

  // Sets how much of a command may pass in a second. 0 means kDefaultThreshold, which also holds
  // for all commands without a setting.
  void set_thred(uint32_t command, uint64_t megabits);

  // Counts a frame. The count starts again from 0 when it is older than the window.
  void stat(uint32_t command, uint64_t bytes, uint32_t window_seconds);

  // Whether more has been counted than may pass in a window of this length.
  bool protect(uint32_t command, uint32_t window_seconds);

  // Does what stat() does, and then protect() with a window of one second. So a count that is older
  // than a second starts again from 0, even if `window_seconds` is more.
  bool stat_and_protect(uint32_t command, uint64_t bytes, uint32_t window_seconds);

  // Removes the counts that began more than five minutes ago, even if their window isn't over, but
  // keeps the commands with a setting. It does so at most once in five minutes. So far the library
  // counts no frames, so it doesn't call this, either.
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

  // Returns the command's entry. If it is older than the window, it starts again from 0.
  Entry& current_entry(uint32_t command, uint32_t window_seconds);

  std::mutex mutex_;
  std::map<uint32_t, Entry> entries_;
  QOL_Time_Value last_cleaning_;
};

}  // namespace kyt_sdk_impl
