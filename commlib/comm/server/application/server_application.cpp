// The main thread does all the work. A signal handler may run at any moment, on any thread. It only
// sets two flags: ending_ and that of the configuration servers' client. run() makes the client
// first, as a handler must not allocate memory. No signal is lost, however early it comes: the
// framework never clears the flags, and both the start and the main loop look at ending_. At the
// end, the other threads have ended before the application is deleted, so no handler can find a
// deleted one.
#include "commlib/comm/server/application/server_application.h"

#include <algorithm>
#include <cstdio>
#include <cstring>
#include <functional>

#include "commlib/comm/result_code.h"
#include "commlib/comm/server/config_client/config_server_client.h"
#include "commlib/comm/server/settings/server_config.h"
#include "commlib/comm/server/statistics/stat_monitor.h"
#include "commlib/qollib/log/log_trace.h"
#include "commlib/qollib/os/file/directory.h"
#include "commlib/qollib/os/service_manager.h"
#include "commlib/qollib/os/thread/interruption.h"
#include "commlib/qollib/text/text.h"

using QOL_LIB::kLogError;
using QOL_LIB::kLogInfo;

namespace {

constexpr char kBusDaemonName[] = "dazevar";
constexpr char kMainServerName[] = "mainsvr";
constexpr uint16_t kMainServerType = 20006;
constexpr std::string_view kProgramEnding = ".exe";

std::atomic<Comm_Svrd_Appliction*> process_application{nullptr};

bool begins_with(const std::string& name, const char* beginning) {
  return QOL_LIB::strncasecmp(name.c_str(), beginning, strlen(beginning)) == 0;
}

// Adds what is missing in the file, with its defaults. What the file has stays.
template <class Record>
int merge_file(const std::string& path) {
  std::printf("Merging %s...\n", path.c_str());
  QOL_OS::mkdir_path(QOL_OS::dirname(path));
  const std::unique_ptr<Record> record(new (std::nothrow) Record);
  if (!record) {
    std::printf("no enough memory\n");
    return -1;
  }
  record->construct();
  const bool exists = QOL_OS::access(path, F_OK) == 0;
  std::printf(exists ? "File is exist,read it.\n" : "File is not exist,create it.\n");
  if (const int result = exists ? record->load_from_file(path.c_str()) : 0) {
    std::printf("Read file failed.\n");
    return result;
  }
  const int result = record->save_to_file(path.c_str());
  std::printf(result == 0 ? "Merge OK.\n" : "Write file failed.\n");
  return result;
}

// Runs a step of the start or of a reload. If it throws, the step has failed with -1. A
// configuration file may ask for more memory than there is, for example.
int guarded(const std::function<int()>& step) {
  try {
    return step();
  } catch (const std::exception& error) {
    QOL_LOG(kLogError, "[TAG:][framework] application: %s", error.what());
    return -1;
  }
}

int reload_failed(const char* step, int result, uint32_t stat_id) {
  QOL_LOG(kLogError, "[TAG:][framework] %s error, ret=%d", step, result);
  Comm_Stat_Monitor::instance().increase_one(stat_id, CfgSvrSdk::instance().get_game_id());
  return result;
}

}  // namespace

Comm_Svrd_Appliction* Comm_Svrd_Appliction::instance() { return process_application; }

Comm_Svrd_Appliction::~Comm_Svrd_Appliction() {
  Comm_Svrd_Appliction* self = this;
  process_application.compare_exchange_strong(self, nullptr);
}

int Comm_Svrd_Appliction::run(int argc, char** argv) {
  CfgSvrSdk::instance();  // makes the client, as a signal handler couldn't
  process_application = this;
  QOL_Trace_LogMsg& log = *QOL_Trace_LogMsg::instance();
  log.initialize(QOL_LIB::kLogToStandardError);  // until the log has a file
  const std::optional<int> done = proc_start_args(argc, argv);
  const int result = done ? *done : do_run();
  log.finalize();
  // What main() and the server's destructor still log goes to the console.
  log.initialize(QOL_LIB::kLogToStandardError);
  log.set_log_level(QOL_LIB::kLogTrace);
  return result;
}

std::optional<int> Comm_Svrd_Appliction::proc_start_args(int argc, char** argv) {
  if (const int result = create_app_base_name(argc > 0 ? argv[0] : "")) {
    QOL_LOG(kLogError, "[TAG:][framework] svr create_app_base_name init fail. ret=%d", result);
    return result;
  }
  if (const int result = Comm_Svrd_Config::instance().proc_start_arg(get_app_name(), argc, argv)) {
    QOL_LOG(kLogError, "[TAG:][framework] svr config init fail. ret=%d", result);
    return result;
  }
  const CommandLine& line = command_line();
  if (line.show_usage || line.show_version) {
    std::printf("%s\n", (line.show_usage ? usage_text(argv[0]) : version_banner()).c_str());
    return 0;
  }

  std::vector<char*> left_over = line.left_over;
  left_over.push_back(nullptr);
  if (const int result = proc_custom_start_argv(std::ssize(line.left_over), left_over.data())) {
    QOL_LOG(kLogError, "[TAG:][framework] proc_custom_start_argv return fail. ret=%d", result);
    return result;
  }
  if (line.merge_only) {
    const int result = merge_cfg_file();
    if (result != 0) QOL_LOG(kLogError, "[TAG:]application: merge cfg file  fail. ret=%d", result);
    return result;
  }

  if (const int result = init_service_name()) return result;
  if (line.install)
    return service_.install_service(QOL_OS::get_called_program_path(), line.service_arguments);
  if (line.uninstall) return service_.uninstall_service();
  return std::nullopt;
}

int Comm_Svrd_Appliction::create_app_base_name(const char* exe_path) {
  exe_path_ = exe_path;
  app_name_ = QOL_OS::basename(exe_path_);
  if (app_name_.size() >= kProgramEnding.size()) {
    const size_t stem = app_name_.size() - kProgramEnding.size();
    if (QOL_LIB::strcasecmp(app_name_.c_str() + stem, kProgramEnding.data()) == 0)
      app_name_.resize(stem);
  }
  if (!app_name_.empty()) return 0;
  QOL_LOG(kLogError, "[TAG:][framework] Exe file name is not expect?Path name[%s].", exe_path);
  return -1;
}

int Comm_Svrd_Appliction::proc_custom_start_argv(int argc, char** argv) {
  for (int i = 1; i < argc; ++i) QOL_LOG(kLogError, "[TAG:]unknow cmd argv=%s", argv[i]);
  return argc > 1 ? comm::kUnknownArgument : 0;
}

int Comm_Svrd_Appliction::merge_cfg_file() {
  const Comm_Svrd_Config& config = Comm_Svrd_Config::instance();
  // Other users may read the logs, so they must get into this folder, in which log/ lies.
  QOL_OS::mkdir_path(command_line().run_dir, Comm_Svrd_Config::kLogFolderMode);
  if (const int result = merge_file<brak_config>(config.brak_config_path())) return result;
  if (const int result = merge_file<framework_config>(config.framework_config_path()))
    return result;
  return merge_app_cfg_file();
}

int Comm_Svrd_Appliction::init_service_name() {
  service_.name = service_.application = get_app_name();
  if (command_line().multi_instance) {
    uint16_t type = command_line().service.services_type_;
    if (type == 0) type = CfgSvrSdk::instance().get_service_type();
    if (type == 0) {
      QOL_LOG(kLogError, "[TAG:][frame] can't get service type, please check start agrv.");
      return comm::kMissingArgument;
    }
    const std::string instance =
        std::to_string(type) + "_" + std::to_string(command_line().service_index);
    service_.name += "_" + instance;
    service_.display_name += " " + instance;  // only " 20039_2" if the application sets no name
  }
  QOL_LOG(kLogInfo, "[TAG:][frame] init windows service name to %s", service_.name.c_str());
  return 0;
}

// Starts the server. If a step fails, undoes the steps before it.
int Comm_Svrd_Appliction::start() {
  const QOL_OS::InterruptibleScope scope(ending_);
  const auto failed = [&](const char* step, const char* whose, int result) {
    QOL_LOG(kLogError, "[TAG:][framework] application: %s fail. ret=%d", step, result);
    exit_instance();
    QOL_LOG(kLogInfo, "[TAG:][framework] application exit for %s init fail.", whose);
    return result;
  };
  if (const int result = guarded([this] { return init_instance(); }))
    return failed("init_instance", "framework", result);
  if (const int result = guarded([this] { return init_app(); }))
    return failed("init_app", "app", result);
  return 0;
}

int Comm_Svrd_Appliction::do_run() {
  // The path is taken now, as a start that fails deletes the configuration.
  const std::string log = Comm_Svrd_Config::instance().log_base();
  if (const int result = start()) {
    if (ending_) return 0;
    // The reason may stand only in the log, and a shell shows only one byte of the result.
    std::fprintf(stderr, "%s did not start, ret=%d. See %s_*.log\n", get_app_name().c_str(), result,
                 log.c_str());
    return result;
  }

  QOL_LOG(kLogInfo, "[TAG:][framework] application: init succ. start run");
  const bool as_service = command_line().run_as_service;
  if (as_service) QOL_OS::notify_service_manager("READY=1");
  const int result = run_instance();
  if (result != 0)
    QOL_LOG(kLogError, "[TAG:][framework] application: run_instance fail. ret=%d", result);
  if (as_service) QOL_OS::notify_service_manager("STOPPING=1");
  app_exit();
  return result;
}

void Comm_Svrd_Appliction::app_exit() {
  exit_app();
  exit_instance();
  QOL_LOG(kLogInfo, "[TAG:][framework] application exit normal.");
}

int Comm_Svrd_Appliction::reload_config(const std::vector<std::string>& files) {
  int result = guarded([this] { return reload(); });
  if (result != 0) {
    QOL_LOG(kLogError, "[TAG:][framework] reload_config error, ret=%d", result);
  } else if ((result = guarded([&] { return reload_cfg_file_list(files); })) != 0) {
    reload_failed("app reload config file list", result, comm::kStatAppReloadFailed);
  }
  if (timer_handler_) timer_handler_->note_reload(result == 0);
  return result;
}

int Comm_Svrd_Appliction::reload() {
  reload_pending_ = false;
  if (const int result = reload_instance())
    return reload_failed("reload instance config", result, comm::kStatFrameworkReloadFailed);
  if (const int result = load_app_conf())
    return reload_failed("load app config", result, comm::kStatAppReloadFailed);
  if (const int result = app_reload_config())
    return reload_failed("app reload config", result, comm::kStatAppReloadFailed);
  return 0;
}

void Comm_Svrd_Appliction::install_console_handler() {
  const auto end = [](int) {
    if (Comm_Svrd_Appliction* application = instance()) application->set_running(false);
  };
  QOL_OS::signal(SIGTERM, end);
  // A signal that is ignored at the start stays ignored. With nohup that is SIGHUP: the server
  // shall outlive the terminal. A script's shell does the same with SIGINT for programs in the
  // background, as Ctrl-C is meant for the script alone.
  for (const int number : {SIGHUP, SIGINT})
    if (QOL_OS::signal(number, end) == SIG_IGN) QOL_OS::signal(number, SIG_IGN);
  // Without this, the server would end when it writes to a console that is gone, or to a file that
  // has reached the limit of its size.
  for (const int number : {SIGPIPE, SIGXFSZ}) QOL_OS::signal(number, SIG_IGN);
}

void Comm_Svrd_Appliction::set_running(bool running) {
  ending_ = !running;
  if (!running) CfgSvrSdk::instance().interrupt();
}

bool Comm_Svrd_Appliction::is_bus_daemon() const {
  return begins_with(get_app_name(), kBusDaemonName);
}

bool Comm_Svrd_Appliction::is_main_server() const {
  return begins_with(get_app_name(), kMainServerName) &&
         own_service_.services_type_ == kMainServerType;
}

const char* Comm_Svrd_Appliction::get_app_kind_name() const {
  if (is_bus_daemon()) return kBusDaemonName;
  return is_main_server() ? "brakmainsvr" : "appframework";
}

uint32_t Comm_Svrd_Appliction::get_type_based_id() {
  return CfgSvrSdk::instance().get_service_type() * 100u + 1;
}

uint32_t Comm_Svrd_Appliction::get_j_number() {
  return command_line().j_number == 0 ? 10 : command_line().j_number;
}

void Comm_Svrd_Appliction::record_cost_stat(uint32_t first_id, QOL_Time_Value start,
                                            QOL_Time_Value end, bool success) {
  const int64_t cost = (end - start).to_msec();
  const uint32_t bucket = (cost >= 100) + (cost >= 500) + (cost >= 1000);
  Comm_Stat_Monitor::instance().increase_one(first_id + bucket, CfgSvrSdk::instance().get_game_id(),
                                             success ? 1 : 2);
}

int Comm_Svrd_Appliction::get_log_level() { return QOL_Trace_LogMsg::instance()->log_level(); }

int Comm_Svrd_Appliction::set_log_level(int level) {
  return QOL_Trace_LogMsg::instance()->set_log_level(level);
}

int Comm_Svrd_Appliction::get_log_head_flags() {
  return QOL_Trace_LogMsg::instance()->head_record_flags();
}

void Comm_Svrd_Appliction::set_log_head_flags(int flags) {
  QOL_Trace_LogMsg::instance()->set_head_record_flags(flags);
}

void Comm_Svrd_Appliction::set_service_desc(const char* display_name, const char* description) {
  if (display_name) service_.display_name = display_name;
  if (description) service_.description = description;
}

void Comm_Svrd_Appliction::daemon_init() const {
  QOL_OS::set_console_title(get_app_name() + " KYT Platform Server Dev Team.");
}
