// Comm_Stat_Monitor: where everything in a server counts, and keeps its metrics.
//
//   Comm_Stat_Monitor::instance().init_stat_file(own_service);        // once
//   Comm_Stat_Monitor::instance().increase_one(id, game_id, command);  // any thread
//
// Until it has a file, a count gives -1. Nobody needs to look at that.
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

  // Only kept, for the application to ask.
  void set_metric_switch(bool on) { metric_switch_ = on; }
  bool metric_switch() const { return metric_switch_; }

  bool write_metrics_file(const std::string& path) const { return write_to_file(path); }

 private:
  bool is_counting() const override { return stat_switch_.load(std::memory_order_relaxed); }

  std::atomic<bool> stat_switch_{true};
  std::atomic<bool> metric_switch_{false};
};

// What the name and the size of a stat file tell about it.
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
  static constexpr uint32_t kNoLightApp = 2147483647;

  static Comm_Stat_Monitor& instance();
  static void delete_instance();  // when no other thread counts

  // Such as KYT_20039_7.STAT and APPLIGHTBRAK_12_20039_7.STAT.
  static std::string build_stat_file_name(bool is_brak, ServicesId service,
                                          std::optional<uint32_t> light_app_id);

  // The results of init_status(). The short form begins an empty file without descriptions.
  int init_stat_file(ServicesId service, uint32_t light_app_id = kNoLightApp);
  int init_stat_file(bool is_brak, ServicesId service, std::optional<uint32_t> light_app_id,
                     const StatFileOptions& options, uint64_t hook1 = 0, uint64_t hook2 = 0);

  // 0; kBadStatFileName for what is no stat file's name, or not of the kind that is expected;
  // kBadStatFileSize when the file is missing or has no stat file's size, where `info` still holds
  // what the name tells.
  static int32_t parse_stat_file_name(const char* name, Comm_Stat_File_Info* info,
                                      std::optional<bool> expects_light_app = std::nullopt);
};
