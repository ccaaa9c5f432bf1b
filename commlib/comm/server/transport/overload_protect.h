// Comm_OverLoad_ProTect tells a server when requests of one kind come faster than it allows.
//
//   if (protection.stat_and_protect(command, /*classify_cmd=*/0, game_id, /*window_seconds=*/1))
//     return;  // refused
//
// Requests are counted by app and by two commands. The main command is usually that of the frame.
// With the classify command, a caller can tell apart several kinds of requests under one main
// command; it is 0 if there is only one kind.
//
// A request falls into a window of time, whose length the caller chooses. A threshold is a number
// of requests per second. A key without a threshold of its own has the one that is configured for
// its commands and app 0, or else the default.
//
// The time is that of Comm_Time_Cache. Only the thread that drives the timers may use the object.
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
  uint32_t window_seconds = 0;
  uint32_t count = 0;
  uint32_t threshold = 0;   // 0 until the first request, which sets it
  bool configured = false;  // by set_threshold()
};

class Comm_OverLoad_ProTect : public QOL_NON_Copyable {
 public:
  static Comm_OverLoad_ProTect& instance();

  // Forgets all keys and counts, and takes the thresholds of the configuration.
  void configure(const OverLoadConf& config);

  void clear();
  void set_default_threshold(uint32_t threshold) { default_threshold_ = threshold; }
  Comm_OverLoad_Stat& set_threshold(uint32_t main_cmd, uint32_t classify_cmd, uint32_t app_id,
                                    uint32_t threshold);
  Comm_OverLoad_Stat& get_overload_stat(uint32_t main_cmd, uint32_t classify_cmd, uint32_t app_id);

  // Counts a request.
  void stat_num(uint32_t main_cmd, uint32_t classify_cmd, uint32_t app_id, uint32_t window_seconds);
  // Returns true if there have been too many requests in this window. Then the server should
  // refuse.
  bool protect(uint32_t main_cmd, uint32_t classify_cmd, uint32_t app_id, uint32_t window_seconds);
  // Counts a request, and returns true if the server should refuse it.
  bool stat_and_protect(uint32_t main_cmd, uint32_t classify_cmd, uint32_t app_id,
                        uint32_t window_seconds);

  // Every five minutes, forgets the keys whose last window is over and began more than five minutes
  // ago, except those that are configured. Must be called often, with the wall time.
  void on_timer(QOL_Time_Value now);

 private:
  Comm_OverLoad_Stat& current_window(Comm_OverLoad_Key key, uint32_t window_seconds);

  uint32_t default_threshold_ = 5000;
  std::map<std::pair<uint32_t, uint32_t>, uint32_t> command_thresholds_;
  std::map<Comm_OverLoad_Key, Comm_OverLoad_Stat> stats_;
  std::optional<QOL_Time_Value> last_sweep_;
};
