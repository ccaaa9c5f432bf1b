/*
 * Counts requests by app and two commands in windows of time, and refuses those beyond a
 * threshold. Counting and checking both go through current_window(), which begins a new window
 * when the old one has ended and gives a key its threshold. configure() replaces the thresholds
 * and drops the counts. on_timer() removes idle keys, so that the map doesn't keep growing as new
 * ones come.
 */
#include "commlib/comm/server/transport/overload_protect.h"

#include <algorithm>

#include "commlib/comm/protocol/framework_config.ksb.h"
#include "commlib/comm/server/statistics/stat_monitor.h"
#include "commlib/comm/time_cache.h"
#include "commlib/qollib/log.h"
#include "commlib/qollib/thread/process_wide.h"

namespace {

constexpr uint32_t kIdleSeconds = 300;

// If the clock was set back, `start` lies in the future. Then the time counts as passed: otherwise
// a window would last until the clock shows the old time again.
bool has_passed(uint32_t seconds, QOL_Time_Value start, QOL_Time_Value now) {
  // The comparison is strict: a window of 1 second still holds at exactly 1 second, and ends a
  // microsecond later.
  return now < start || now.duration() - start.duration() > std::chrono::seconds(seconds);
}

// The statistics have one number for both commands, such as 500006 for 5 and 6. Main commands above
// 42949 are too large for that, and come out as other numbers.
void count(comm::StatId id, Comm_OverLoad_Key key) {
  Comm_Stat_Monitor::instance().increase_one(id, key.app_id,
                                             key.main_cmd * 100000 + key.classify_cmd);
}

}  // namespace

Comm_OverLoad_ProTect& Comm_OverLoad_ProTect::instance() {
  return QOL_LIB::ProcessWide<Comm_OverLoad_ProTect>::get();
}

// Must clear first, as thresholds are kept with the counts: a key that stayed would go on with its
// old threshold.
void Comm_OverLoad_ProTect::configure(const OverLoadConf& config) {
  clear();
  set_default_threshold(config.overload_num_thred_);
  for (uint32_t i = 0; i < config.cmd_overload_num_cnt_; ++i) {
    const CmdOverLoadNumConf& entry = config.cmd_overload_num_conf_[i];
    const std::pair commands{uint32_t{entry.main_cmd_}, uint32_t{entry.classify_cmd_}};
    const uint32_t threshold = entry.overload_num_thred_;
    set_threshold(commands.first, commands.second, entry.app_id_, threshold);
    // Only entries for app 0 serve other apps. emplace() keeps the first one for a pair of
    // commands, so after thresholds 100 and 110 the other apps get 100.
    if (entry.app_id_ == 0) command_thresholds_.emplace(commands, threshold);
  }
}

void Comm_OverLoad_ProTect::clear() {
  stats_.clear();
  command_thresholds_.clear();
}

// Creates the key if it is new, with count 0 and threshold 0. The reference holds until clear() or
// a sweep erases the key.
Comm_OverLoad_Stat& Comm_OverLoad_ProTect::get_overload_stat(uint32_t main_cmd,
                                                             uint32_t classify_cmd,
                                                             uint32_t app_id) {
  return stats_[{app_id, main_cmd, classify_cmd}];
}

// A threshold of 0 doesn't last: current_window() takes it as unset and fills in another.
Comm_OverLoad_Stat& Comm_OverLoad_ProTect::set_threshold(uint32_t main_cmd, uint32_t classify_cmd,
                                                         uint32_t app_id, uint32_t threshold) {
  Comm_OverLoad_Stat& stat = get_overload_stat(main_cmd, classify_cmd, app_id);
  stat.threshold = threshold;
  stat.configured = true;
  return stat;
}

Comm_OverLoad_Stat& Comm_OverLoad_ProTect::current_window(Comm_OverLoad_Key key,
                                                          uint32_t window_seconds) {
  Comm_OverLoad_Stat& stat = stats_[key];
  const QOL_Time_Value now = Comm_Time_Cache::instance().current_time();
  if (has_passed(window_seconds, stat.window_start, now)) {
    stat.window_start = now;
    stat.count = 0;
  }
  stat.window_seconds = window_seconds;
  // The threshold is looked up once and then stays with the key, so a later
  // set_default_threshold() doesn't reach keys that already have one. A configured 0 for the
  // commands counts as none and gives the default.
  if (stat.threshold == 0) {
    const auto found = command_thresholds_.find({key.main_cmd, key.classify_cmd});
    const bool has_own = found != command_thresholds_.end() && found->second != 0;
    stat.threshold = has_own ? found->second : default_threshold_;
  }
  return stat;
}

void Comm_OverLoad_ProTect::stat_num(uint32_t main_cmd, uint32_t classify_cmd, uint32_t app_id,
                                     uint32_t window_seconds) {
  const Comm_OverLoad_Key key{app_id, main_cmd, classify_cmd};
  ++current_window(key, window_seconds).count;
  count(comm::kStatRequests, key);
}

bool Comm_OverLoad_ProTect::protect(uint32_t main_cmd, uint32_t classify_cmd, uint32_t app_id,
                                    uint32_t window_seconds) {
  const Comm_OverLoad_Key key{app_id, main_cmd, classify_cmd};
  const Comm_OverLoad_Stat& stat = current_window(key, window_seconds);
  // The count already includes the current request if stat_num() ran first. With threshold 10 and
  // a window of 3 seconds, requests 1 to 30 pass and the 31st is refused. Refused requests stay in
  // the count. The product needs 64 bits: 2^31 times 2 would be 0 in 32.
  if (stat.count <= uint64_t{stat.threshold} * window_seconds) return false;
  count(comm::kStatRequestsRefused, key);
  QOL_LOG_LIMITED(
      QOL_LIB::kLogError,
      "[TAG:][%s] over load protect, appid:%u, main_cmd:%u, classify_cmd:%u, stat_num:%u",
      "Comm_OverLoad_ProTect::protect", app_id, main_cmd, classify_cmd, stat.count);
  return true;
}

bool Comm_OverLoad_ProTect::stat_and_protect(uint32_t main_cmd, uint32_t classify_cmd,
                                             uint32_t app_id, uint32_t window_seconds) {
  stat_num(main_cmd, classify_cmd, app_id, window_seconds);
  return protect(main_cmd, classify_cmd, app_id, window_seconds);
}

void Comm_OverLoad_ProTect::on_timer(QOL_Time_Value now) {
  if (last_sweep_ && !has_passed(kIdleSeconds, *last_sweep_, now)) return;
  last_sweep_ = now;
  std::erase_if(stats_, [&](const auto& entry) {
    const auto& [key, stat] = entry;
    // A key that was forgotten within its window could have its requests a second time.
    const uint32_t keep_seconds = std::max(kIdleSeconds, stat.window_seconds);
    const bool idle = !stat.configured && has_passed(keep_seconds, stat.window_start, now);
    QOL_LOG(QOL_LIB::kLogDebug,
            "[TAG:][%s] %s, main_cmd:%u, classify_cmd:%u, app_id:%u, last_stat_time:%d:%d",
            "Comm_OverLoad_ProTect::on_timer",
            idle ? "no stat overload num in five minutes, clear stat" : "stat overload key",
            key.main_cmd, key.classify_cmd, key.app_id, stat.window_start.seconds(),
            stat.window_start.microseconds());
    return idle;
  });
}
