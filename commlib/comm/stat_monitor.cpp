/*
 * Provides the one shared monitor, whose counting records nothing.
 */
#include "commlib/comm/stat_monitor.h"

Comm_Stat_Monitor& Comm_Stat_Monitor::instance() {
  static Comm_Stat_Monitor monitor;
  return monitor;
}

int32_t Comm_Stat_Monitor::increase_one(StatId, uint32_t, uint32_t) { return -1; }
