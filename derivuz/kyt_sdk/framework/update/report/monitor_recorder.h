// KytSdkMonitorRecorder writes the statistics, which the backend gets (stat_report.h), to the local
// file kyt_sdk_monitor.log as well. Each report makes a line of JSON, if landing_ of
// monitor_config_ was set at the start and still is.
//
//   {"game_id":1234,"time":1800000000,"pid":77,"data":[{"feature_id":9010,"feature_count":5,
//    "classify_id_list":[300001,300003],"classify_id_count":[4,1]}]}
//
// The start opens the file. After that, only the configuration thread uses the recorder.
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

  // Returns 0, or -1 if the options name no file.
  int32_t init(const QOL_LIB::LogFileOptions& file);
  bool is_inited() const { return file_.log_output() != 0; }

  // Records the values of one statistic, except those that are 0.
  void record_feature_value(std::span<const StatValue> values);

  // Writes a line with all values that were recorded since the last one.
  void output_monitor_info();

 private:
  using Record = std::vector<StatValue>;
  static constexpr size_t kMostValues = 128;  // in a record; further values begin a new record

  static std::string serialize_monitor_info(const std::vector<Record>& records, uint32_t time);

  QOL_LogTrace_Basic file_;
  std::vector<Record> records_;
};

namespace KytSdkFramework {

// Opens the recorder's file if the configuration asks for it. Returns 0, or the reason why it
// failed.
int32_t init_monitor();

}  // namespace KytSdkFramework
}  // namespace kyt_sdk_impl
