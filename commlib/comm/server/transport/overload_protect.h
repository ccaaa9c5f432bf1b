// Comm_OverLoad_ProTect tells a server when requests of one kind come faster than it allows.
//
//   if (protection.stat_and_protect(command, 0, game_id, 1)) return;  // refused
//
// Requests are counted by app and commands, in windows whose length the caller chooses, on the
// clock of Comm_Time_Cache. A threshold is requests per second: the key's own, else the one that is
// configured for its commands and app 0, else the default. Only the timers' thread uses it.
#pragma once

#include <cstdint>
#include <map>
#include <optional>
#include <utility>

#include "commlib/qollib/non_copyable.h"
#include "commlib/qollib/os/time/time_value.h"

struct OverLoadConf;

struct Comm_OverLoad_Key {
  uint32_t app_id;
  uint32_t main_cmd;
  uint32_t classify_cmd;
  friend auto operator<=>(const Comm_OverLoad_Key&, const Comm_OverLoad_Key&) = default;
};

struct Comm_OverLoad_Stat {
  QOL_Time_Value window_start;
  uint32_t count = 0;
  uint32_t threshold = 0;  // 0 until the first request settles it
  bool configured = false;
};

class Comm_OverLoad_ProTect : public QOL_NON_Copyable {
 public:
  static Comm_OverLoad_ProTect& instance();

  // Forgets every key and count, and takes these thresholds.
  void configure(const OverLoadConf& config);

  void clear();
  void set_default_threshold(uint32_t threshold) { default_threshold_ = threshold; }
  Comm_OverLoad_Stat& set_threshold(uint32_t main_cmd, uint32_t classify_cmd, uint32_t app_id,
                                    uint32_t threshold);
  Comm_OverLoad_Stat& get_overload_stat(uint32_t main_cmd, uint32_t classify_cmd, uint32_t app_id);

  // Counts a request; tells whether there have been too many, so that it is to be refused; both.
  void stat_num(uint32_t main_cmd, uint32_t classify_cmd, uint32_t app_id, uint32_t window_seconds);
  bool protect(uint32_t main_cmd, uint32_t classify_cmd, uint32_t app_id, uint32_t window_seconds);
  bool stat_and_protect(uint32_t main_cmd, uint32_t classify_cmd, uint32_t app_id,
                        uint32_t window_seconds);

  // Call it often, with wall time. Every five minutes it forgets the keys that have been idle so
  // long and are not configured.
  void on_timer(QOL_Time_Value now);

 private:
  Comm_OverLoad_Stat& current_window(Comm_OverLoad_Key key, uint32_t window_seconds);

  uint32_t default_threshold_ = 5000;
  std::map<std::pair<uint32_t, uint32_t>, uint32_t> command_thresholds_;
  std::map<Comm_OverLoad_Key, Comm_OverLoad_Stat> stats_;
  std::optional<QOL_Time_Value> last_sweep_;
};
