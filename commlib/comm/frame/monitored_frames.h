// Comm_Svrd_Config: the framework's configuration, of which frames need to know whose
// messages are dumped to the log on their way. Unless set, nobody's are.
#pragma once

#include <atomic>
#include <cstdint>
#include <mutex>
#include <set>

#include "commlib/qollib/non_copyable.h"

class Comm_Svrd_Config : public QOL_NON_Copyable {
 public:
  static Comm_Svrd_Config& instance();

  bool is_monitor_uin(uint32_t uin) const { return contains(uins_, uin); }
  bool is_monitor_cmd(uint32_t command) const { return contains(commands_, command); }

  // Any thread may call it, while others encode frames.
  void set_monitored(std::set<uint32_t> uins, std::set<uint32_t> commands);

 private:
  bool contains(const std::set<uint32_t>& numbers, uint32_t number) const;

  std::atomic<bool> any_{false};  // spares every frame the lock
  mutable std::mutex mutex_;
  std::set<uint32_t> uins_;
  std::set<uint32_t> commands_;
};
