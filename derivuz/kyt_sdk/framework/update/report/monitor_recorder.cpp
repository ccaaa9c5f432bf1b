#include "derivuz/kyt_sdk/framework/update/report/monitor_recorder.h"

#include <cinttypes>
#include <utility>

#include "commlib/qollib/os/process.h"
#include "commlib/qollib/os/time/clock.h"
#include "derivuz/kyt_sdk/base/json.h"
#include "derivuz/kyt_sdk/base/log/log.h"
#include "derivuz/kyt_sdk/base/sdk_state.h"
#include "derivuz/kyt_sdk/base/settings/configuration.h"
#include "derivuz/kyt_sdk/base/settings/log_opening.h"

namespace kyt_sdk_impl {
namespace {

void write_record(JsonWriter& json, std::span<const StatValue> values) {
  uint64_t sum = 0;
  for (const StatValue& value : values) sum += value.value;
  json.StartObject();
  json.Key("feature_id");
  json.Uint(values.front().id);
  json.Key("feature_count");
  json.Uint64(sum);
  json.Key("classify_id_list");
  json.StartArray();
  for (const StatValue& value : values) json.Uint(value.sub_id);
  json.EndArray();
  json.Key("classify_id_count");
  json.StartArray();
  for (const StatValue& value : values) json.Uint64(value.value);
  json.EndArray();
  json.EndObject();
}

}  // namespace

KytSdkMonitorRecorder& KytSdkMonitorRecorder::instance() {
  // Never destroyed: the configuration thread may use it until the process has ended.
  static auto* const recorder = new KytSdkMonitorRecorder;
  return *recorder;
}

int32_t KytSdkMonitorRecorder::init(const QOL_LIB::LogFileOptions& file) {
  return file_.initialize(QOL_LIB::kLogToFile, file);
}

void KytSdkMonitorRecorder::record_feature_value(std::span<const StatValue> values) {
  const LocalLogScope local;  // these many lines stay in the local log
  size_t recorded = 0;
  for (const StatValue& value : values) {
    SDK_LOG(kLogDebug, "item feature id: %u, classify id: %u, count: %" PRIu64, value.id,
            value.sub_id, value.value);
    if (value.value == 0) continue;
    if (recorded++ % kMostValues == 0) {
      records_.push_back({value});
    } else {
      records_.back().push_back(value);
    }
  }
}

void KytSdkMonitorRecorder::output_monitor_info() {
  const std::vector<Record> records = std::exchange(records_, {});
  if (!is_inited()) return;
  const QOL_Time_Value now = QOL_OS::gettimeofday();
  file_.write_line(now, serialize_monitor_info(records, now.seconds()) + "\n", kLogDebug);
}

std::string KytSdkMonitorRecorder::serialize_monitor_info(const std::vector<Record>& records,
                                                          uint32_t time) {
  JsonBuffer text;
  JsonWriter json(text);
  json.StartObject();
  json.Key("game_id");
  json.Uint(KytSdkFramework::get_game_id());
  json.Key("time");
  json.Uint(time);
  json.Key("pid");
  json.Int(QOL_OS::getpid());
  json.Key("data");
  json.StartArray();
  for (const Record& record : records) write_record(json, record);
  json.EndArray();
  json.EndObject();
  return text.GetString();
}

int32_t KytSdkFramework::init_monitor() {
  auto& recorder = KytSdkMonitorRecorder::instance();
  if (!get_monitor_landing() || recorder.is_inited()) return 0;

  QOL_LIB::LogFileOptions file;
  file.base_path = folder_or_default(get_monitor_path()) + "/kyt_sdk_monitor";
  file.division = QOL_LIB::kLogBySize;
  file.max_size = 102400000;
  file.keep_count = 5;
  const int32_t result = recorder.init(file);
  if (result != 0) {
    SDK_LOG(kLogError, "init KytSdkMonitorRecorder error,ret: %d", result);
  } else {
    SDK_LOG(kLogDebug, "init KytSdkMonitorRecorder success");
  }
  return result;
}

}  // namespace kyt_sdk_impl
