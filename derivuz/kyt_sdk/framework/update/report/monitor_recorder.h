// KytSdkMonitorRecorder keeps the statistics on the game server too, when landing_ of
// monitor_config_ says so at the start: a line of JSON in kyt_sdk_monitor.log for each report.
//
//   {"game_id":1234,"time":1800000000,"pid":77,"data":[{"feature_id":9010,"feature_count":5,
//    "classify_id_list":[300001,300003],"classify_id_count":[4,1]}]}
//
// Init opens it; from then on it is the configuration thread's.
#pragma once

#include <cstdint>
#include <span>
#include <string>
#include <vector>

#include "commlib/qollib/log/log_output.h"
#include "derivuz/kyt_sdk/base/statistics/reporter.h"

namespace kyt_sdk_impl {

class KytSdkMonitorRecorder {
 public:
  static KytSdkMonitorRecorder& instance();

  // 0, or -1 when the options name no file.
  int32_t init(const QOL_LIB::LogFileOptions& file);
  bool is_inited() const { return file_.log_output() != 0; }

  // The values of one statistic. Those that are 0 are left out.
  void record_feature_value(std::span<const StatValue> values);

  // Writes all that was recorded since the last line.
  void output_monitor_info();

 private:
  using Record = std::vector<StatValue>;
  static constexpr size_t kMostPairs = 128;  // in a record; further ones begin another

  static std::string serialize_monitor_info(const std::vector<Record>& records, uint32_t time);

  QOL_LogTrace_Basic file_;
  std::vector<Record> records_;
};

namespace KytSdkFramework {

// Opens the recorder if the configuration wants it. 0, or why that failed.
int32_t init_monitor();

}  // namespace KytSdkFramework
}  // namespace kyt_sdk_impl
