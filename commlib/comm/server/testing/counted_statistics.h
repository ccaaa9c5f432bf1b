// CountedStatistics: as long as it lives, the framework has a statistics file, and a test can ask
// for the counts.
#pragma once

#include "commlib/comm/server/statistics/stat_monitor.h"
#include "testing/files/temp_root.h"

class CountedStatistics {
 public:
  CountedStatistics() {
    Comm_Stat_Monitor::delete_instance();
    Comm_Stat_Monitor::instance().init_stat_file({1, 1});
  }
  ~CountedStatistics() { Comm_Stat_Monitor::delete_instance(); }

  uint64_t of(uint32_t id, uint32_t app, uint32_t classify) const {
    return Comm_Stat_Monitor::instance().get_counter(id, app, classify);
  }

 private:
  TempRoot root_;
};
