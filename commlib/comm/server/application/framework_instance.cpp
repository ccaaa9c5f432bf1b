// The framework's own part of an application: how it comes up, is reloaded and goes down.
//
// While most of this runs, the thread of the configuration servers' client (client_task.cpp) runs,
// too. It starts before the configuration files are loaded, and finds the defaults until then. Of
// all else that is made here it uses only the log, which loses no line when it changes its file,
// and the statistics, which any thread may use. At the end that thread ends first.
#include <cerrno>
#include <cstring>

#include "commlib/comm/result_code.h"
#include "commlib/comm/server/application/server_application.h"
#include "commlib/comm/server/config_client/config_server_client.h"
#include "commlib/comm/server/settings/server_config.h"
#include "commlib/comm/server/statistics/server_frame_monitor.h"
#include "commlib/comm/server/statistics/stat_monitor.h"
#include "commlib/comm/server/transport/bus_pipe.h"
#include "commlib/comm/server/transport/overload_protect.h"
#include "commlib/qollib/log/log_level.h"
#include "commlib/qollib/log/log_trace.h"
#include "commlib/qollib/net/select_reactor.h"
#include "commlib/qollib/os/file/directory.h"
#include "commlib/qollib/os/file/file.h"
#include "commlib/qollib/thread/thread_join_list.h"
#include "commlib/qollib/timer/timer_wheel.h"

using QOL_LIB::kLogError;
using QOL_LIB::kLogInfo;

namespace {

constexpr size_t kFrameworkTimers = 1024;
constexpr std::chrono::hours kWheelLength(72);
constexpr size_t kReactorHandlers = 1024;
constexpr uint32_t kServerMode = 1, kBusDaemonMode = 2;

Comm_Svrd_Config& config() { return Comm_Svrd_Config::instance(); }

int failed(const char* step, int result) {
  QOL_LOG(kLogError, "[TAG:][framework] %s fail. ret=%d", step, result);
  return result;
}

void log_separator() {
  for (int i = 0; i < 3; ++i) QOL_LOG(kLogInfo, "[TAG:]%s", std::string(102, '-').c_str());
}

// How often the flush thread writes, or 0 without such a thread.
std::chrono::microseconds flush_interval(const LogInfo& info) {
  constexpr std::chrono::seconds kUsual(1);
  if (!info.flush_thread_) return {};
  if (info.flush_interval_usec_ == 0) return kUsual;
  return std::chrono::microseconds(info.flush_interval_usec_);
}

// Opens the log of the start, whose settings are fixed: the configuration is not loaded yet.
void open_start_log() {
  QOL_Trace_LogMsg& log = *QOL_Trace_LogMsg::instance();
  log.set_log_level(QOL_LIB::kLogTrace);
  log.initialize(QOL_LIB::kLogToFile | QOL_LIB::kLogToStandardError,
                 {.base_path = config().log_base() + "_init",
                  .division = QOL_LIB::kLogBySize,
                  .max_size = 10485760,
                  .keep_count = 2,
                  .folder_mode = Comm_Svrd_Config::kLogFolderMode});
}

// Opens the log as the configuration says. If that fails, the lines go where they went before.
void open_log(const LogInfo& info) {
  QOL_LOG(kLogInfo, "[TAG:][framework] log instance finalize.");
  QOL_Trace_LogMsg& log = *QOL_Trace_LogMsg::instance();
  const QOL_LIB::LogFileOptions file{.base_path = config().log_base(),
                                     .division = static_cast<int>(info.log_div_type_),
                                     .max_size = info.max_log_file_size_,
                                     .keep_count = info.max_log_file_num_,
                                     .folder_mode = Comm_Svrd_Config::kLogFolderMode};
  if (const int result =
          log.initialize(static_cast<int>(info.log_output_), file, flush_interval(info)))
    failed("init log", result);
  log.set_head_record_flags(QOL_LIB::kLogHeadUsual);
  log.set_log_level(QOL_LIB::log_level_from_string(info.log_level_));
  QOL_LOG(kLogInfo, "[TAG:][framework] log instance reinit");
}

void configure_bills(CommBillOutput& bills, const LogInfo& info) {
  bills.set_output_type(info.bill_output_);
  bills.set_filter({set_of(info.bill_filter_type_list_, info.bill_filter_type_count_),
                    set_of(info.bill_local_filter_type_list_, info.bill_local_filter_type_count_),
                    info.bill_uin_no_filter_mod_num_, info.bill_uin_no_filter_mod_max_value_});
  bills.set_relay_svr_list({info.bill_relay_svr_list_, info.bill_relay_svr_count_});
  bills.set_bill_proxy({static_cast<uint16_t>(info.bill_proxy_type_), info.bill_proxy_id_});
}

}  // namespace

int Comm_Svrd_Appliction::init_instance() {
  install_console_handler();
  open_start_log();
  log_separator();
  QOL_LOG(kLogInfo, "[TAG:][framework] %s start init", get_app_name().c_str());
  in_kubernetes_ = QOL_OS::getenv("KUBERNETES_SERVICE_HOST") != nullptr;
  socket_init();
  if (const int result = enter_run_dir()) return result;
  if (const int result = init_config()) return result;

  const auto files = config().files();
  const framework_config& settings = files->framework;
  QOL_Timer_Queue::instance(std::make_unique<QOL_Timer_Wheel>(
      settings.trans_info_.trans_num_ + kFrameworkTimers, kWheelLength,
      std::chrono::milliseconds(settings.timer_conf_.timer_prec_ms_),
      QOL_Timer_Wheel::TriggerMode::kMonotonic, /*grows=*/true));
  QOL_Reactor::instance(new QOL_Select_Reactor(kReactorHandlers));
  QOL_LOG(QOL_LIB::kLogDebug, "[TAG:][framework] QOL_Reactor and QOL_Select_Reactor initialized.");

  if (const int result = init_bus_pipe()) return result;
  if (const int result = init_timer_handler()) return failed("init timer", result);
  init_log_and_bill();
  apply_config();
  // A reload doesn't change these two switches.
  Comm_Stat_Monitor::instance().set_metric_switch(settings.common_info_.open_metric != 0);
  Comm_Stat_Monitor::instance().set_stat_switch(settings.common_info_.open_stat != 0);
  QOL_LOG(kLogInfo, "[TAG:][framework] Comm_Svrd_Appliction::init_instance Success.");
  return 0;
}

// Until the pid file is locked, only the log of the start may be written: another server may run in
// this folder.
int Comm_Svrd_Appliction::enter_run_dir() {
  const std::string& run_dir = command_line().run_dir;
  if (const int result = QOL_OS::chdir(run_dir)) {
    QOL_LOG(kLogError, "[TAG:][framework] change run directory to %s fail. err=%d", run_dir.c_str(),
            errno);
    return result;
  }
  QOL_LOG(kLogInfo, "[TAG:][framework] change work dir to %s", run_dir.c_str());

  const std::string pid_base = run_dir + "/" + get_app_name();
  if (const int result = out_pid_file(pid_base)) {
    QOL_LOG(kLogError, "[TAG:][framework] Create Pid file :%s.pid fail ret=%d.last error =[%d|%s].",
            pid_base.c_str(), result, errno, strerror(errno));
    QOL_LOG(kLogError,
            "[TAG:][framework] If last error == 16, could has a same process alread run in this "
            "directory.Please check PID file or system processes.");
    return comm::kPidFileFailed;
  }
  QOL_OS::mkdir("cfg");  // if this fails, the files in it can't be read or written, which is logged
  // The log has made its folder by now. If it could not, this line appears only on the console.
  if (const int error = QOL_OS::access("log/.", W_OK))
    QOL_LOG(kLogError, "[TAG:][framework] can't write to %s/log, there will be no log. err=%d",
            run_dir.c_str(), error);
  return 0;
}

// The client starts first, as it may fetch the files that are loaded next.
int Comm_Svrd_Appliction::init_config() {
  CfgSvrSdk& client = CfgSvrSdk::instance();
  if (const int result = client.init(/*is_app=*/!is_bus_daemon()))
    return failed("cfgsvrsdk init", result);
  if (const int result = client.start_task()) {
    failed("cfgsvrsdk start task", result);  // the server runs on with the files that it has
  } else {
    QOL_LOG(kLogInfo, "[TAG:][framework] cfgsvrsdk init succ. start task succ");
  }

  if (const int result = config().init()) return failed("framework config init", result);
  own_service_ = config().own_service();
  if (const int result = load_app_conf())
    return failed("Comm_Svrd_Appliction::init_instance load app config", result);
  return 0;
}

int Comm_Svrd_Appliction::init_bus_pipe() {
  const auto bus_failed = [](const char* step, int result) {
    QOL_LOG(kLogInfo, "[TAG:][framework] Brak_MMAP_BusPipe::instance()->%s fail,ret = %d.", step,
            result);
    return result;
  };
  Brak_MMAP_BusPipe& bus = Brak_MMAP_BusPipe::instance();
  if (const int result = bus.getpara_from_brakcfg(config().files()->brak))
    return bus_failed("getpara_from_brakcfg", result);
  if (!is_main_server()) {
    const uint32_t mode = is_bus_daemon() ? kBusDaemonMode : kServerMode;
    const BusStart start = command_line().reset_bus ? BusStart::kAnew : BusStart::kKeepFrames;
    if (const int result = bus.init_by_cfg(Brak_MMAP_BusPipe::kMaxNodeLen, mode, start))
      return bus_failed("init_by_cfg", result);
    bus_pipe_ = &bus;
  }
  QOL_LOG(kLogInfo,
          "[TAG:][framework] MMAP Pipe init success,gogogo.The more you have, the more you want. ");
  return 0;
}

int Comm_Svrd_Appliction::init_timer_handler() {
  timer_handler_.emplace(QOL_Timer_Queue::instance(), *this);
  return timer_handler_->init(CfgSvrSdk::instance().get_game_id());
}

// Invalid settings of the log or of the bills don't keep the server from starting.
void Comm_Svrd_Appliction::init_log_and_bill() {
  const auto files = config().files();
  const LogInfo& info = files->framework.log_info_;
  // The bus daemon sends its statistics lines, but not its bills.
  bills_.emplace(CommBillOutput::instance(), ServerBills::Network{!is_bus_daemon(), bus_pipe_});
  if (const int result = bills_->init("bill", info, flush_interval(info)))
    failed("init bill", result);
  stat_lines_.emplace(stat_output_, ServerBills::Network{true, bus_pipe_});
  if (const int result = stat_lines_->init("stat", info)) failed("init stat", result);
  open_log(info);
}

// Applies the settings that a reload may change, except those of the log.
void Comm_Svrd_Appliction::apply_config() {
  const auto files = config().files();
  const framework_config& settings = files->framework;
  configure_bills(CommBillOutput::instance(), settings.log_info_);
  stat_output_.set_output_type(settings.log_info_.bill_output_);
  Comm_OverLoad_ProTect::instance().configure(settings.overload_conf_);
  if (bus_pipe_) bus_pipe_->big_frame_mgr().set_proto_versions(settings.common_info_);

  const MonitorInfo& monitor = settings.monitor_info_;
  const auto uncounted = set_of(monitor.filter_statics_id_list_, monitor.filter_statics_id_cnt_);
  Comm_Stat_Monitor::instance().set_filter_statics_id(
      std::vector(uncounted.begin(), uncounted.end()));
  ServerFrameMonitor& frames = ServerFrameMonitor::instance();
  frames.set_monitored(files->monitored_uins, files->monitored_commands);
  frames.set_game_id(CfgSvrSdk::instance().get_game_id());
}

int Comm_Svrd_Appliction::reload_instance() {
  if (const int result = config().reload()) return failed("load framework config", result);
  open_log(config().files()->framework.log_info_);
  apply_config();
  QOL_LOG(kLogInfo, "[TAG:][framework] reload framework config succ");
  return 0;
}

// Ends the threads first, then the objects that send frames, and then what these use. The timer
// queue stays, as the application may still have timers in it.
int Comm_Svrd_Appliction::exit_instance() {
  CfgSvrSdk::instance().stop_task();
  QOL_Thread_Join_List::instance()->wait_all();
  QOL_Thread_Join_List::delete_instance();
  timer_handler_.reset();
  bills_.reset();
  stat_lines_.reset();
  bus_pipe_ = nullptr;
  Brak_MMAP_BusPipe::delete_instance();
  Comm_Svrd_Config::delete_instance();
  QOL_Reactor::delete_instance();
  QOL_LOG(kLogInfo, "[TAG:][framework] %s exit_instance Succ.Have Fun.!!!", exe_path_.c_str());
  log_separator();
  return 0;
}
