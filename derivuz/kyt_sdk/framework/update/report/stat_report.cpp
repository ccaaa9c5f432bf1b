#include "derivuz/kyt_sdk/framework/update/report/stat_report.h"

#include <algorithm>
#include <cinttypes>
#include <iterator>
#include <memory>
#include <span>
#include <vector>

#include "commlib/qollib/os/thread/interruption.h"
#include "commlib/qollib/os/time/clock.h"
#include "derivuz/kyt_sdk/base/log/log.h"
#include "derivuz/kyt_sdk/base/result_code.h"
#include "derivuz/kyt_sdk/base/sdk_state.h"
#include "derivuz/kyt_sdk/base/settings/configuration.h"
#include "derivuz/kyt_sdk/base/statistics/reporter.h"
#include "derivuz/kyt_sdk/framework/update/report/monitor_recorder.h"
#include "derivuz/kyt_sdk/link/address/environment.h"
#include "derivuz/kyt_sdk/link/address/proxy.h"
#include "derivuz/kyt_sdk/link/connection/request_client.h"
#include "derivuz/kyt_sdk/protocol/commands.h"
#include "derivuz/kyt_sdk/protocol/statistics.ksb.h"

namespace kyt_sdk_impl {
namespace {

constexpr uint32_t kCycleSeconds = 300;
constexpr ServicesId kStatisticsService(20012, 0);
constexpr QOL_Time_Value kTimeout(3);

using Values = std::span<const StatValue>;

uint32_t wall_time() { return static_cast<uint32_t>(QOL_OS::gettimeofday().seconds()); }

// The values of one statistic of one game travel together.
std::vector<Values> merge_report(Values values) {
  std::vector<Values> merged;
  for (auto first = values.begin(); first != values.end();) {
    const auto next = std::find_if(first, values.end(), [&](const StatValue& value) {
      return value.id != first->id || value.game_id != first->game_id;
    });
    merged.emplace_back(first, next);
    first = next;
  }
  return merged;
}

// The packages of one cycle, on a connection of their own.
class Packages {
 public:
  explicit Packages(uint32_t report_time) : report_time_(report_time) {}

  int32_t connect() {
    const int32_t result = client_.connect_to_data_proxy(kStatisticsService, kTimeout);
    if (result == kNoProxyAddress) {
      SDK_LOG(kLogError, "fail to random select proxy(%u) ip", kDataProxy);
      return -1;
    }
    if (result != 0) SDK_LOG(kLogError, "connect error, ret: %d", result);
    return result;
  }

  // Returns false if the backend is gone. The caller then sends no more: each package would wait
  // for the backend again.
  bool report_feature_value(Values values, uint32_t uin) {
    while (!values.empty()) {
      if (QOL_OS::interrupted() || client_.connect_plov_server(kTimeout) != 0) return false;
      fill(values.first(std::min(values.size(), std::size(record_->item_))));
      values = values.subspan(record_->count_);
      const int32_t result = client_.send_svc_package({.command = commands::kStatisticsReport,
                                                       .uin = uin,
                                                       .app_id = KytSdkFramework::get_game_id()},
                                                      *record_, kTimeout);
      if (result != 0) SDK_LOG(kLogError, "fail to send monitor pkg, ret: %d", result);
    }
    return true;
  }

 private:
  void fill(Values values) {
    FeatureValueReport& record = *record_;
    record.version_ = 2014;
    record.report_time_ = report_time_;
    record.service_type_ = KytSdkSelfSvcInfo::kServiceType;
    record.service_id_ = record.send_ip_ = client_.get_local_addr().ip();
    record.cluster_id = KytSdkEnvironmentControler::instance().environment_type();
    record.light_app_id = KytSdkSelfSvcInfo::kLightAppId;
    record.count_ = 0;
    for (const StatValue& value : values) {
      FeatureValueItem& item = record.item_[record.count_++];
      item.feature_id_ = value.id;
      item.app_id_ = value.game_id;
      item.classify_id_ = value.sub_id;
      item.feature_value_ = value.value;
      SDK_LOG(kLogDebug,
              "report: ip=%s:%u cluster_id=%u light_app_id=%d node_id=%u(%u) game_id=%u metric=%u "
              "classify_id=%u value=%" PRIu64,
              client_.peer().ip_text().c_str(), client_.peer().port(), record.cluster_id,
              record.light_app_id, record.service_type_, record.service_id_, value.game_id,
              value.id, value.sub_id, value.value);
    }
  }

  const uint32_t report_time_;
  KytSdkLightPlov client_;
  const std::unique_ptr<FeatureValueReport> record_ = std::make_unique<FeatureValueReport>();
};

}  // namespace

void KytSdkStatReport::begin_cycle() { last_report_time_ = wall_time(); }

int32_t KytSdkStatReport::report_stat_data() {
  const uint32_t now = wall_time();
  const uint32_t last = last_report_time_;
  if (now / kCycleSeconds == last / kCycleSeconds) {
    SDK_LOG(kLogDebug, "do not need to report statistic data, last time: %u, now time: %u", last,
            now);
    return 0;
  }
  Packages packages(now);
  const int32_t result = packages.connect();

  auto& reporter = KytSdkReporter::instance();
  reporter.calc_ratio_stat();
  const std::vector<StatValue> values = reporter.take_values();
  last_report_time_ = now - now % kCycleSeconds;  // rounded only for the log
  const std::vector<Values> merged = merge_report(values);

  bool connected = result == 0;
  for (const Values each : merged) {
    connected = connected && packages.report_feature_value(each, next_echo_id());
  }
  if (KytSdkFramework::get_monitor_landing()) {
    auto& monitor = KytSdkMonitorRecorder::instance();
    for (const Values each : merged) monitor.record_feature_value(each);
    monitor.output_monitor_info();
  }
  if (connected) SDK_LOG(kLogDebug, "succ report all statistic data at %u", last);
  return result;
}

}  // namespace kyt_sdk_impl
