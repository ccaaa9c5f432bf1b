/*
 * Answers whether a uin or a command is monitored, and passes the codec's failures on as
 * statistics. instance() installs the one object. set_monitored() replaces both lists under the
 * mutex that contains() takes to search them, and frames skip that mutex while both lists are
 * empty.
 */
#include "commlib/comm/server/statistics/server_frame_monitor.h"

#include <utility>

#include "commlib/comm/server/statistics/stat_monitor.h"

ServerFrameMonitor& ServerFrameMonitor::instance() {
  // Never deleted, as a thread may encode a frame until the process ends.
  static auto* const monitor = new ServerFrameMonitor();
  install(monitor);
  return *monitor;
}

void ServerFrameMonitor::set_monitored(std::set<uint32_t> uins, std::set<uint32_t> commands) {
  const std::lock_guard guard(mutex_);
  uins_ = std::move(uins);
  commands_ = std::move(commands);
  any_ = !uins_.empty() || !commands_.empty();
}

// `numbers` is uins_ or commands_ itself, passed by reference, so it may be read only under the
// lock.
bool ServerFrameMonitor::contains(const std::set<uint32_t>& numbers, uint32_t number) const {
  if (!any_.load(std::memory_order_relaxed)) return false;
  const std::lock_guard guard(mutex_);
  return numbers.contains(number);
}

void ServerFrameMonitor::count_failure(Failure failure, uint32_t command) {
  Comm_Stat_Monitor& statistics = Comm_Stat_Monitor::instance();
  switch (failure) {
    case Failure::kEncode:
      statistics.increase_one(comm::kStatEncodeFailed, game_id_, command);
      break;
    case Failure::kDecode:
      statistics.increase_one(comm::kStatDecodeFailed, game_id_, command);
      break;
    case Failure::kRouteInfo:
      statistics.increase_one(comm::kStatRouteInfoFailed, game_id_);
      break;
  }
}
