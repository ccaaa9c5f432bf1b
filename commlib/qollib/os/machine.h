// The machine's figures: memory, processors, and how long they have worked.
#pragma once

#include <cstdint>

#include "commlib/qollib/os/time/time_value.h"

struct QOL_SYSTEM_PERF_INFO {
  uint64_t total_memory_ = 0;  // sizes in bytes
  uint64_t free_memory_ = 0;   // what programs can still get
  uint64_t swap_total_ = 0;
  uint64_t swap_free_ = 0;
  QOL_Time_Value uptime_;
  QOL_Time_Value user_time_;
  QOL_Time_Value system_time_;
  QOL_Time_Value idle_time_;
  uint32_t process_count_ = 0;
};

struct QOL_MACHINE_INFO {
  uint32_t configured_processors_ = 0;
  uint32_t online_processors_ = 0;
  uint64_t processor_speed_ = uint64_t{1024} << 20;  // MHz * 2^20; 1024 MHz if it isn't known
  uint64_t total_memory_ = 0;
  uint64_t free_memory_ = 0;
  uint64_t swap_total_ = 0;
  uint64_t swap_free_ = 0;
};

namespace QOL_OS {

// Both return 0, or -1 if the system doesn't tell all of it. After -1, use nothing but the numbers
// of processors, which get_machine_info() always sets.
int get_system_perf_info(QOL_SYSTEM_PERF_INFO* info);
int get_machine_info(QOL_MACHINE_INFO* info);

// Returns when the system started, in seconds since 1970.
int32_t get_btime();

// Turns a number of clock ticks, in which the system counts processor time, into a time.
QOL_Time_Value ticks(uint64_t count);

}  // namespace QOL_OS
