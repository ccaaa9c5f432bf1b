// Any thread may ask the client about its service, while the client's own thread changes what it
// knows. Data that belong together are one snapshot, so a reader never has half of a change. Only
// one change is made at a time, on a copy of the newest snapshot, so no change is lost. The names
// and digests of the files have a mutex of their own. Nobody holds it while a server is asked, as a
// download may take minutes.
#include "commlib/comm/server/config_client/config_server_client.h"

#include "commlib/comm/result_code.h"
#include "commlib/comm/server/config_client/client_log.h"
#include "commlib/comm/server/config_client/config_download.h"
#include "commlib/comm/server/settings/server_config.h"
#include "commlib/comm/server/statistics/stat_monitor.h"
#include "commlib/qollib/os/thread/interruption.h"
#include "commlib/qollib/text/bounded_copy.h"
#include "commlib/qollib/thread/process_wide.h"

CfgSvrSdk& CfgSvrSdk::instance() { return QOL_LIB::ProcessWide<CfgSvrSdk>::get(); }

void CfgSvrSdk::clean_instance() { QOL_LIB::ProcessWide<CfgSvrSdk>::destroy(); }

CfgSvrSdk::CfgSvrSdk() {
  const auto nobody = std::make_shared<Self>();
  nobody->deployment.construct();
  self_.replace(nobody);
  table_.replace(std::make_shared<cfgsvr::ServiceTable>());
}

void CfgSvrSdk::Self::set_slave(const cfgsvr::ConfigServer& server) {
  slave = server;
  deployment.slave_cfgsvr_type_ = server.service.services_type_;
  deployment.slave_cfgsvr_id_ = server.service.services_id_;
  QOL_LIB::bounded_strcpy(deployment.slave_cfgsvr_ip_, server.ip.c_str());
  deployment.slave_cfgsvr_port_ = server.port;
}

void CfgSvrSdk::Self::set_deployments(std::span<const CfgSvrDeployInfo> deployments) {
  deployment.deploy_info_num_ = 0;
  for (const CfgSvrDeployInfo& info : deployments)
    deployment.deploy_info_[deployment.deploy_info_num_++] = {
        {}, info.game_id_, info.idc_no_, info.world_};
}

// Takes the slave that an earlier run has noted in cfg/cfgsdk_config.xml. The rest of that file may
// be out of date, and is left alone. Returns false if no slave is noted.
bool CfgSvrSdk::Self::take_noted_slave() {
  const auto noted = std::make_unique<cfgsdk_config>();
  noted->construct();
  if (noted->load_from_file(cfgsvr::kDeploymentFile) != 0 || noted->slave_cfgsvr_port_ == 0)
    return false;
  set_slave({{noted->slave_cfgsvr_type_, noted->slave_cfgsvr_id_},
             noted->slave_cfgsvr_ip_,
             noted->slave_cfgsvr_port_});
  return true;
}

void CfgSvrSdk::set_service_type(uint16_t type) {
  change(self_, [&](Self& self) { self.service.services_type_ = type; });
}

std::vector<uint16_t> CfgSvrSdk::get_world_list() const {
  const auto now = self();
  std::vector<uint16_t> worlds;
  for (uint32_t i = 0; i < now->deployment.deploy_info_num_; ++i)
    worlds.push_back(now->deployment.deploy_info_[i].world_);
  return worlds;
}

cfgsvr::InstanceKey CfgSvrSdk::instance_key() const {
  const CommandLine& line = command_line();
  return {get_service_type(), line.service_index, line.deploys_by_game, line.deploy_game_id};
}

int32_t CfgSvrSdk::link_to_slave(const char* caller, ConfigLink& link) const {
  const int32_t result = link.init_plov_ex(get_slave());
  if (result != 0) CFGSVR_ERROR("%s init plov error, ret=%d", caller, result);
  return result;
}

int32_t CfgSvrSdk::get_svc_id(ConfigLink& link) {
  CfgSvrGetSvcIdRsp reply;
  if (const int32_t result = link.get_svc_id(instance_key(), &reply)) return result;
  change(self_, [&](Self& self) {
    self.service.services_id_ = reply.svc_id_;
    self.deployment.game_id_ = reply.game_id_;
    self.deployment.idc_no_ = reply.idc_no_;
    self.deployment.world_ = static_cast<uint16_t>(reply.world_id_);
  });
  return 0;
}

int32_t CfgSvrSdk::load_self_deploy_info(ConfigLink& link) {
  std::vector<CfgSvrDeployInfo> deployments;
  if (const int32_t result = link.get_svc_deploy_info(get_self_svcid(), &deployments))
    return result;
  change(self_, [&](Self& self) { self.set_deployments(deployments); });
  return 0;
}

int32_t CfgSvrSdk::save_deployment() const {
  QOL_File_Lock lock;
  if (!cfgsvr::lock_folder(lock)) return -1;
  return self()->deployment.save_to_file(cfgsvr::kDeploymentFile);
}

int32_t CfgSvrSdk::get_config_file() {
  const QOL_OS::InterruptibleScope scope(interrupted_);
  ConfigLink link;
  if (const int32_t result = link_to_slave(" get_config_file", link)) return result;
  return get_config_file(link);
}

int32_t CfgSvrSdk::get_config_file(ConfigLink& link) {
  std::unique_lock guard(names_mutex_);
  const std::set<std::string> names = names_;
  guard.unlock();
  for (const std::string& name : names) {
    const cfgsvr::Download file = download(link, name);
    if (file.code == 0) continue;
    CFGSVR_ERROR(" %s get %s error, ret=%d", __func__, name.c_str(), file.code);
    // A server starts without an archive that is bad, or that finds something in its way. On a full
    // disk it doesn't start, as it would have half of the archive's files.
    if (file.failed_at != cfgsvr::Download::kUnpack || file.ran_short) return file.code;
  }
  return 0;
}

int32_t CfgSvrSdk::get_config_file(ConfigLink& link, const std::string& name) {
  return download(link, name).code;
}

cfgsvr::Download CfgSvrSdk::download(ConfigLink& link, const std::string& name) {
  const cfgsvr::Download file = cfgsvr::download(link, get_self_svcid(), name);
  if (file.failed_at == cfgsvr::Download::kUnpack)
    Comm_Stat_Monitor::instance().increase_one(comm::kStatUnzipFailed, get_game_id());
  if (file.known) {
    std::unique_lock guard(names_mutex_);
    known_files_[name] = *file.known;
    guard.unlock();
    update_config_name_list(name);
  }
  return file;
}

void CfgSvrSdk::update_config_name_list(const std::string& name) {
  const std::lock_guard guard(names_mutex_);
  const bool is_new = names_.insert(name).second;
  CFGSVR_INFO(" %s cfg_name_list %s %s", __func__, is_new ? "add" : "already has", name.c_str());
}

void CfgSvrSdk::add_config(const std::string& name) const {
  CFGSVR_INFO("%s %s just a remind", __func__, name.c_str());
}

cfgsvr::Digest CfgSvrSdk::get_config_md5(const std::string& name) const {
  const std::lock_guard guard(names_mutex_);
  const auto found = known_files_.find(name);
  return found == known_files_.end() ? cfgsvr::Digest{} : found->second.id;
}

void CfgSvrSdk::set_config_md5(const std::string& name, const cfgsvr::Digest& digest) {
  const std::string path = "cfg/" + name;
  const std::lock_guard guard(names_mutex_);
  known_files_[name] = {path, QOL_OS::FileVersion::of(path), digest};
}

void CfgSvrSdk::export_config_update_list(std::vector<std::string>* names) const {
  const std::lock_guard guard(names_mutex_);
  *names = update_list_;
  for (const std::string& name : *names)
    CFGSVR_INFO("%s update config: %s", __func__, name.c_str());
}
