// ServerFrameMonitor: a server's FrameMonitor. It knows whose frames are dumped to the log, and
// counts the codec's failures in Comm_Stat_Monitor.
//
//   ServerFrameMonitor::instance().set_monitored({10001}, {});
//
// Any thread may change the monitor, while others encode frames.
#pragma once

#include <atomic>
#include <cstdint>
#include <mutex>
#include <set>

#include "commlib/comm/frame/frame_monitor.h"

class ServerFrameMonitor final : public FrameMonitor {
 public:
  // Returns the monitor of the process, and installs it: from then on the codec asks it.
  static ServerFrameMonitor& instance();

  void set_monitored(std::set<uint32_t> uins, std::set<uint32_t> commands);
  void set_game_id(uint32_t game_id) { game_id_ = game_id; }

  bool is_monitor_uin(uint32_t uin) const override { return contains(uins_, uin); }
  bool is_monitor_cmd(uint32_t command) const override { return contains(commands_, command); }
  void count_failure(Failure failure, uint32_t command) override;

 private:
  bool contains(const std::set<uint32_t>& numbers, uint32_t number) const;

  std::atomic<uint32_t> game_id_{0};
  std::atomic<bool> any_{false};  // while nothing is monitored, no frame needs the lock
  mutable std::mutex mutex_;
  std::set<uint32_t> uins_;
  std::set<uint32_t> commands_;
};
