// Comm_Stat_Monitor has the statistics and the metrics of a server.
//
//   Comm_Stat_Monitor::instance().init_stat_file(own_service);        // once
//   Comm_Stat_Monitor::instance().increase_one(id, game_id, command);  // any thread
//
// Nothing is counted until the application has called init_stat_file(). Until then, the counting
// functions return -1, which callers may ignore.
#pragma once

#include <atomic>
#include <cstdint>
#include <optional>
#include <string>

#include "commlib/comm/server/metrics/prom_registry.h"
#include "commlib/comm/server/statistics/server_status.h"
#include "commlib/comm/server/statistics/stat_ids.h"
#include "commlib/comm/services_id.h"

// Statistics that can be switched off, and metrics beside them.
class Comm_Metric : public QOL_Server_Status, public Comm_Prom_Registry {
 public:
  void set_stat_switch(bool on) { stat_switch_ = on; }

  // The application may ask for this switch. Nothing else looks at it.
  void set_metric_switch(bool on) { metric_switch_ = on; }
  bool metric_switch() const { return metric_switch_; }

  bool write_metrics_file(const std::string& path) const { return write_to_file(path); }

 private:
  bool is_counting() const override { return stat_switch_.load(std::memory_order_relaxed); }

  std::atomic<bool> stat_switch_{true};
  std::atomic<bool> metric_switch_{false};
};

// What the name and the size of a statistics file tell.
struct Comm_Stat_File_Info {
  bool is_brak = false;  // of a bus daemon
  bool is_light_app = false;
  uint32_t light_app_id = 0;
  ServicesId service;
  bool with_classify = false;
  bool with_metric = false;
};

class Comm_Stat_Monitor : public Comm_Metric {
 public:
  static Comm_Stat_Monitor& instance();
  static void delete_instance();  // no other thread may count meanwhile

  // Such as KYT_20039_7.STAT and APPLIGHTBRAK_12_20039_7.STAT.
  static std::string build_stat_file_name(bool is_brak, ServicesId service,
                                          std::optional<uint32_t> light_app_id);

  // Opens the file for counting. Both functions return what init_status() returns. The short one
  // begins an empty file without descriptions.
  int init_stat_file(ServicesId service, uint32_t light_app_id = comm::kNoLightApp);
  int init_stat_file(bool is_brak, ServicesId service, std::optional<uint32_t> light_app_id,
                     const StatFileOptions& options, uint64_t hook1 = 0, uint64_t hook2 = 0);

  // Returns 0; kBadStatFileName if the name is not that of a statistics file, or not of the
  // expected kind; or kBadStatFileSize if the file is missing or has another size. In the last case
  // `info` has what the name tells.
  static int32_t parse_stat_file_name(const char* name, Comm_Stat_File_Info* info,
                                      std::optional<bool> expects_light_app = std::nullopt);
};
