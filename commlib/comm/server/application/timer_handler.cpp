// All this runs on the main thread, which also handles the frames and the reloads, so it needs no
// locks. Only the names of changed files come from another thread: client_task.cpp tells how.
#include "commlib/comm/server/application/timer_handler.h"

#include <algorithm>
#include <cinttypes>

#include "commlib/comm/server/application/server_application.h"
#include "commlib/comm/server/config_client/config_server_client.h"
#include "commlib/comm/server/settings/server_config.h"
#include "commlib/comm/server/statistics/server_frame_monitor.h"
#include "commlib/comm/server/statistics/stat_monitor.h"
#include "commlib/comm/server/transport/overload_protect.h"
#include "commlib/comm/time_cache.h"
#include "commlib/qollib/log.h"
#include "commlib/qollib/os/time/clock.h"

using QOL_LIB::kLogError;
using QOL_LIB::kLogInfo;

namespace {

constexpr QOL_Time_Value kTick(0, 100000);
constexpr QOL_Time_Value kLate(0, 500000);
constexpr int64_t kMonitorSeconds = 300;
constexpr QOL_Time_Value kReloadPause(30);

const char* variable(const char* setting, const char* name, int level) {
  const char* value = QOL_OS::getenv(name);
  if (!value) QOL_LOG(level, "[TAG:][framework] invalid %s: %s", setting, name);
  return value;
}

}  // namespace

Comm_Timer_Handler::Comm_Timer_Handler(QOL_Timer_Queue* queue, Comm_Svrd_Appliction& application)
    : QOL_Timer_Handler(queue), application_(application) {}

int Comm_Timer_Handler::init(uint32_t game_id) {
  const QOL_Time_Value now = QOL_OS::gettimeofday();
  Comm_Time_Cache::instance().update_time(now);
  game_id_ = game_id;
  last_monitor_step_ = last_export_ = now.seconds();
  export_path_ = build_export_path();
  const int timer = timer_queue()->schedule_timer(this, nullptr, QOL_Time_Value(), kTick);
  return timer == QOL_Timer_Queue::kNoTimer ? -1 : 0;
}

std::string Comm_Timer_Handler::build_export_path() const {
  const auto files = Comm_Svrd_Config::instance().files();
  const CommonInfo& config = files->framework.common_info_;
  const char* pod = variable("env_pod_name", config.env_pod_name, kLogInfo);
  const char* idc = pod ? variable("env_idc_id", config.env_idc_id, kLogError) : nullptr;
  const char* ip = idc ? variable("env_pod_ip", config.env_pod_ip, kLogError) : nullptr;
  if (!ip) return "";

  const ServicesId own = application_.get_own_service();
  const std::string path = std::string(config.prom_path) + "/" + pod + "-" +
                           application_.get_app_kind_name() + "-" +
                           std::to_string(own.services_type_) + "#" + idc + "#" + ip + "-" +
                           std::to_string(own.services_id_) + "#.prom";
  QOL_LOG(kLogInfo, "[TAG:][framework] build prom path: %s", path.c_str());
  return path;
}

int Comm_Timer_Handler::handle_timeout(const QOL_Time_Value& now, const void*) {
  update_time(now);
  check_config();
  if (now.seconds() / kMonitorSeconds != last_monitor_step_ / kMonitorSeconds)
    monitor_step(now.seconds());
  export_metrics(now.seconds());
  Comm_OverLoad_ProTect::instance().on_timer(now);
  return 0;
}

void Comm_Timer_Handler::update_time(QOL_Time_Value now) {
  Comm_Time_Cache& cache = Comm_Time_Cache::instance();
  if (const QOL_Time_Value interval = now - cache.current_time(); interval > kLate) {
    QOL_LOG(kLogError, "[TAG:][framework] time update too late, interval = %" PRId64 "usec",
            interval.to_usec());
    const uint32_t classify = application_.is_bus_daemon() ? 0 : 1;
    Comm_Stat_Monitor::instance().increase_one(comm::kStatClockLate,
                                               CfgSvrSdk::instance().get_game_id(), classify);
  }
  cache.update_time(now);
}

void Comm_Timer_Handler::note_reload(bool succeeded) {
  next_reload_.reset();
  if (!succeeded) next_reload_ = QOL_OS::get_uptime() + kReloadPause;
}

void Comm_Timer_Handler::check_config() {
  if (next_reload_ && QOL_OS::get_uptime() >= *next_reload_) {
    next_reload_.reset();
    application_.set_reload_pending(true);
  }
  CfgSvrSdk& client = CfgSvrSdk::instance();
  // The client may have learnt another game id since the last time.
  ServerFrameMonitor::instance().set_game_id(client.get_game_id());
  if (!client.is_config_updated()) return;
  QOL_LOG(kLogInfo, "[TAG:]Comm_Timer_Handler::handle_timeout, config update");
  std::vector<std::string> changed;
  client.export_config_update_list(&changed);
  // The names from before stay in the list until the application has reloaded these files.
  std::vector<std::string>& names = application_.updated_config_files();
  if (!next_reload_ && !application_.is_reload_pending()) names.clear();
  for (std::string& name : changed)
    if (std::ranges::find(names, name) == names.end()) names.push_back(std::move(name));
  application_.set_reload_pending(true);
  client.clear_config_updated();
}

void Comm_Timer_Handler::monitor_step(int64_t now) {
  Comm_Stat_Monitor& statistics = Comm_Stat_Monitor::instance();
  statistics.increase_one(comm::kStatPeriods, game_id_);
  // Under Kubernetes, only servers run the watchdog.
  if (!application_.is_bus_daemon() || !application_.runs_in_kubernetes()) watchdog_step();
  statistics.periodic_copy_counter(now);
  if (now - last_monitor_step_ > kMonitorSeconds)
    QOL_LOG(kLogError,
            "[TAG:]check monitor more than five minutes:real_second=%" PRId64 " %" PRId64,
            now - last_monitor_step_, now % kMonitorSeconds);
  last_monitor_step_ = now - now % kMonitorSeconds;
}

void Comm_Timer_Handler::watchdog_step() {
  if (const int result = application_.watchdog_step()) {
    QOL_LOG(kLogError, "[TAG:]watch dog get sys/app status failed, ret = %d", result);
    return;
  }
  const uint32_t classify = application_.is_bus_daemon() ? 1 : 2;
  const auto report = [&](uint32_t id, uint64_t value) {
    Comm_Stat_Monitor::instance().set_gauge(id, game_id_, classify, value);
  };
  report(comm::kStatSystemCpuRatio, application_.system_cpu_ratio());
  report(comm::kStatProcessCpuRatio, application_.process_cpu_ratio());
  report(comm::kStatMemoryUseRatio, application_.memory_use_ratio());
  report(comm::kStatFreeMemory, application_.watchdog_memory_value());
}

void Comm_Timer_Handler::export_metrics(int64_t now) {
  if (export_path_.empty()) return;
  last_export_ = std::min(last_export_, now);  // the clock may have been set back
  if (now < last_export_ + Comm_Svrd_Config::instance().files()->framework.common_info_.dump_period)
    return;
  Comm_Stat_Monitor::instance().write_metrics_file(export_path_);
  last_export_ = now;
}
