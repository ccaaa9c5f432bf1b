/*
 * Measures the traffic of each command in fixed windows of time and compares it with a limit in
 * bytes. Counting and checking both go through current_entry(), which creates missing entries and
 * starts outdated ones again, so even a check can reset a count. One mutex guards the entries, and
 * on_timer() removes old ones so that commands without a setting don't pile up.
 */
#include "derivuz/kyt_sdk/link/overload_protection.h"

#include <cinttypes>

#include "commlib/qollib/os/time/clock.h"
#include "derivuz/kyt_sdk/base/log/log.h"
#include "derivuz/kyt_sdk/base/sdk_state.h"

namespace kyt_sdk_impl {

KytSdkOverLoadProTect& KytSdkOverLoadProTect::instance() {
  // Never deleted, so threads that still run while the process exits can go on using it.
  static auto* const protection = new KytSdkOverLoadProTect;
  return *protection;
}

// Changes only the limit: bytes already counted in the current window stay and are measured
// against the new one.
void KytSdkOverLoadProTect::set_thred(uint32_t command, uint64_t megabits) {
  const uint64_t threshold = megabits ? megabits * kBytesInMegabit : kDefaultThreshold;
  {
    const std::lock_guard guard(mutex_);
    Entry& entry = entries_[command];
    entry.threshold = threshold;
    entry.configured = true;
  }
  SDK_LOG(kLogDebug, "set cmd=%u overload_thred_bytes_=%" PRIu64 " success", command, threshold);
}

void KytSdkOverLoadProTect::stat(uint32_t command, uint64_t bytes, uint32_t window_seconds) {
  const std::lock_guard guard(mutex_);
  current_entry(command, window_seconds).bytes += bytes;
}

bool KytSdkOverLoadProTect::protect(uint32_t command, uint32_t window_seconds) {
  // A copy, so that the log is written without holding the mutex.
  Entry entry;
  {
    const std::lock_guard guard(mutex_);
    entry = current_entry(command, window_seconds);
  }
  // A count equal to the limit still passes: with the default and a window of 2 seconds, 20971520
  // bytes do, and one more doesn't.
  if (entry.bytes <= window_seconds * entry.threshold) return false;
  SDK_LOG_LIMITED(kLogError,
                  "over_load_protect, gameid:%u, cmd:%u, stat_bytes:%" PRIu64
                  ", overload_thred_bytes_:%" PRIu64,
                  KytSdkFramework::get_game_id(), command, entry.bytes, entry.threshold);
  return true;
}

bool KytSdkOverLoadProTect::stat_and_protect(uint32_t command, uint64_t bytes,
                                             uint32_t window_seconds) {
  stat(command, bytes, window_seconds);
  return protect(command, 1);
}

void KytSdkOverLoadProTect::on_timer() {
  constexpr QOL_Time_Value kFiveMinutes(300);
  const QOL_Time_Value now = QOL_OS::get_uptime();
  const std::lock_guard guard(mutex_);
  if (now - last_cleaning_ <= kFiveMinutes) return;
  last_cleaning_ = now;
  std::erase_if(entries_, [&](const auto& item) {
    const auto& [command, entry] = item;
    const bool stays = entry.configured || now - entry.window_start <= kFiveMinutes;
    if (stays) {
      SDK_LOG(kLogInfo, "stat overload key, main_cmd:%u, last_stat_time:%u:%u", command,
              entry.window_start.seconds(), entry.window_start.microseconds());
    } else {
      SDK_LOG(kLogDebug,
              "no stat overload num in five minutes, clear stat, cmd:%u, last_stat_time:%u:%u",
              command, entry.window_start.seconds(), entry.window_start.microseconds());
    }
    return !stays;
  });
}

// The caller must hold mutex_, also while it uses the reference, since on_timer() may erase the
// entry.
KytSdkOverLoadProTect::Entry& KytSdkOverLoadProTect::current_entry(uint32_t command,
                                                                   uint32_t window_seconds) {
  Entry& entry = entries_[command];
  const QOL_Time_Value now = QOL_OS::get_uptime();
  if (now - entry.window_start > QOL_Time_Value(static_cast<int32_t>(window_seconds))) {
    entry.window_start = now;
    entry.bytes = 0;
  }
  return entry;
}

}  // namespace kyt_sdk_impl
