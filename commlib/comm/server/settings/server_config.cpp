// The main thread loads the files while other threads read them. It fills a new record and puts
// that in the place of the old one, which lives on as long as somebody holds it. It sets loaded_
// only after that: otherwise own_service() could take the service from a record that has only
// defaults.
#include "commlib/comm/server/settings/server_config.h"

#include <cstring>
#include <span>

#include "commlib/comm/result_code.h"
#include "commlib/qollib/log.h"
#include "commlib/qollib/thread/process_wide.h"

using QOL_LIB::kLogError;
using QOL_LIB::kLogInfo;

namespace {

ServicesId self_of(const brak_config& brak) {
  return {brak.self_cfg.self_svr_info.svr_type, brak.self_cfg.self_svr_info.svr_id};
}

// Without -t the type is 0. Then the type in the record stays.
void set_self(brak_config& brak, ServicesId service) {
  if (service.services_type_ != 0) brak.self_cfg.self_svr_info.svr_type = service.services_type_;
  brak.self_cfg.self_svr_info.svr_id = service.services_id_;
}

void make_lookups(Comm_Svrd_Config::Files& files) {
  const LogInfo& log = files.framework.log_info_;
  files.monitored_uins = set_of(log.monitor_uin_list_, log.monitor_uin_count_);
  files.monitored_commands = set_of(log.monitor_cmd_list_, log.monitor_cmd_count_);

  const TraceDataConf& trace = files.framework.trace_data_conf_;
  for (const TraceItem& item : std::span(trace.trace_item_, trace.trace_item_cnt_))
    files.trace_items.insert({item.send_svc_type_, item.recv_svc_type_, item.game_id_});
}

}  // namespace

std::set<uint32_t> set_of(const void* numbers, uint32_t count) {
  std::set<uint32_t> set;
  for (uint32_t i = 0, number; i < count; ++i) {
    std::memcpy(&number, static_cast<const char*>(numbers) + i * sizeof(number), sizeof(number));
    set.insert(number);
  }
  return set;
}

Comm_Svrd_Config::Files::Files() {
  brak.construct();
  framework.construct();
}

Comm_Svrd_Config& Comm_Svrd_Config::instance() {
  return QOL_LIB::ProcessWide<Comm_Svrd_Config>::get();
}

void Comm_Svrd_Config::delete_instance() { QOL_LIB::ProcessWide<Comm_Svrd_Config>::destroy(); }

Comm_Svrd_Config::Comm_Svrd_Config() { files_.replace(std::make_shared<Files>()); }

int32_t Comm_Svrd_Config::proc_start_arg(const std::string& app_name, int argc, char** argv) {
  app_name_ = app_name;
  command_line_ = CommandLine::read(argc, argv);
  return command_line_.numbers_fit ? 0 : comm::kUnknownArgument;
}

int32_t Comm_Svrd_Config::reload() {
  QOL_LOG(kLogInfo, "[TAG:][framework] app start reload");
  return load_config();
}

int32_t Comm_Svrd_Config::load_config() {
  const auto files = std::make_shared<Files>();
  std::string path = brak_config_path();
  if (const int32_t result = files->brak.load_from_file(path.c_str())) {
    QOL_LOG(kLogError, "[TAG:][framework] Comm_Svrd_Config: load brak config fail. ret=%d, path=%s",
            result, path.c_str());
    return comm::kBusConfigNotLoaded;
  }
  // The server opens the bus of the service that this record names, so the record must name the
  // service of -I. The start has tried to write that service into the file, but may have failed.
  if (command_line_.has_own_id && !command_line_.uses_cfgsvr)
    set_self(files->brak, command_line_.service);
  QOL_LOG(kLogInfo, "[TAG:][framework] Comm_Svrd_Config: load brak config success. ret=0, path=%s",
          path.c_str());

  path = framework_config_path();
  if (const int32_t result = files->framework.load_from_file(path.c_str())) {
    QOL_LOG(kLogError, "[TAG:][framework] Comm_Svrd_Config: load framework config %s fail.ret=%d",
            path.c_str(), result);
    return comm::kFrameworkConfigNotLoaded;
  }
  make_lookups(*files);
  files_.replace(files);
  loaded_ = true;
  QOL_LOG(kLogInfo, "[TAG:][framework] Comm_Svrd_Config: load framework config succ.");
  return 0;
}

ServicesId Comm_Svrd_Config::own_service() const {
  return command_line_.has_own_id || !loaded_ ? command_line_.service : self_of(files()->brak);
}

int32_t Comm_Svrd_Config::update_brak_self_svcid(ServicesId service) const {
  const std::string path = brak_config_path();
  const auto brak = std::make_unique<brak_config>();
  brak->construct();
  if (const int32_t result = brak->load_from_file(path.c_str())) {
    QOL_LOG(kLogError, "[TAG:][%s]load brak cfg error, ret=%d",
            "Comm_Svrd_Config::update_brak_self_svcid", result);
    return result;
  }
  if (self_of(*brak) == service) return 0;
  set_self(*brak, service);
  return brak->save_to_file(path.c_str());
}

bool Comm_Svrd_Config::is_trace_data(uint32_t sender, uint32_t receiver, uint32_t game_id) const {
  if (sender == 0 || receiver == 0) return false;
  const auto current = files();
  const auto& items = current->trace_items;
  for (const uint32_t game : {0u, game_id}) {
    if (items.contains({sender, receiver, game}) || items.contains({0, receiver, game}) ||
        items.contains({sender, 0, game}))
      return true;
  }
  return false;
}

uint32_t Comm_Svrd_Config::get_cmd_overload_threshold(uint32_t main_command,
                                                      uint32_t classify_command) const {
  const auto current = files();
  const OverLoadConf& overload = current->framework.overload_conf_;
  for (const CmdOverLoadNumConf& rule :
       std::span(overload.cmd_overload_num_conf_, overload.cmd_overload_num_cnt_)) {
    if (rule.app_id_ == 0 && rule.main_cmd_ == main_command &&
        rule.classify_cmd_ == classify_command)
      return rule.overload_num_thred_;
  }
  return 0;
}
