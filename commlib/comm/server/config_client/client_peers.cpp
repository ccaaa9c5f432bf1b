// What CfgSvrSdk knows of other services: their addresses and deployments.
//
// The servers and the bus daemon that share a folder all write addresses into cfg/svcid.xml. Each
// of them holds cfg.lock while it loads, changes and saves the file, so no process undoes what
// another has written. To load the file, a process doesn't need cfg.lock, as these processes
// replace the file as a whole.
#include "commlib/comm/result_code.h"
#include "commlib/comm/server/config_client/client_log.h"
#include "commlib/comm/server/config_client/config_server_client.h"
#include "commlib/comm/server/settings/server_config.h"
#include "commlib/qollib/os/thread/interruption.h"

using cfgsvr::ServiceTable;

namespace {

// A service to which the bus daemon connects by itself.
struct Peer {
  ServicesId main;
  ServicesId backup;

  // A backup server must have the same type as the main server. `gap` is the part in which the log
  // lines of the two callers differ.
  bool has_backup(const char* caller, const char* gap) const {
    if (backup.services_type_ == 0 || backup.services_id_ == 0) return false;
    if (backup.services_type_ == main.services_type_) return true;
    CFGSVR_ERROR("%s main route and backup svr_type not equal%smain[%u|%u] back[%u|%u]", caller,
                 gap, main.services_type_, main.services_id_, backup.services_type_,
                 backup.services_id_);
    return false;
  }
};

std::vector<Peer> auto_connect_peers() {
  const auto files = Comm_Svrd_Config::instance().files();
  const AutoConnectCfg& list = files->brak.auto_connect_cfg;
  std::vector<Peer> peers;
  for (const AutoConnectSvr& entry : std::span(list.auto_connect_svrs, list.auto_connect_num)) {
    peers.push_back({{entry.main_svr.svr_type, entry.main_svr.svr_id},
                     {entry.backup_svr.svr_type, entry.backup_svr.svr_id}});
  }
  return peers;
}

int32_t table_file_failed(const char* caller, int32_t result) {
  CFGSVR_ERROR("%s, file lock open error, ret=%d, error: %s", caller, result, last_error());
  return comm::kServiceTableFailed;
}

}  // namespace

int32_t CfgSvrSdk::get_ip_info(ServicesId service, ServiceAddress* found) {
  if (!command_line().uses_cfgsvr)
    return table_.current()->get_ip_from_svcid_config(service, found);
  const QOL_OS::InterruptibleScope scope(interrupted_);
  ConfigLink link;
  if (const int32_t result = link_to_slave(__func__, link)) return result;
  const int32_t result = link.fetch_ip_info(service, found);
  if (result != 0) CFGSVR_ERROR("%s fetch ip info error, ret=%d", __func__, result);
  return result;
}

int32_t CfgSvrSdk::get_svc_deploy_info(ServicesId service,
                                       std::vector<CfgSvrDeployInfo>* deployments) {
  if (!command_line().uses_cfgsvr) {
    CFGSVR_ERROR("%s local start", __func__);
    return -1;
  }
  const QOL_OS::InterruptibleScope scope(interrupted_);
  ConfigLink link;
  if (const int32_t result = link.init_plov_ex(get_slave())) {
    CFGSVR_ERROR("init init plov to slave cfgsvr %s error, ret=%d", link.server().text().c_str(),
                 result);
    return result;
  }
  return link.get_svc_deploy_info(service, deployments);
}

int32_t CfgSvrSdk::load_table() {
  int32_t result;
  change(table_, [&](ServiceTable& table) { result = table.load(); });
  return result;
}

int32_t CfgSvrSdk::get_svcid_config(svcid_config* table) {
  QOL_File_Lock lock;
  if (!cfgsvr::lock_for_reading(lock, cfgsvr::kServiceTableFile))
    return table_file_failed(__func__, -1);
  if (const int32_t result = load_table()) {
    CFGSVR_ERROR("%s load svcid error, ret=%d", __func__, result);
    return comm::kServiceTableFailed;
  }
  table_.current()->copy_to(table);
  return 0;
}

int32_t CfgSvrSdk::reload_svcid_config_local() {
  const int32_t result = load_table();
  if (result == 0 || get_service_type() == kTypeWithoutTable) return 0;
  CFGSVR_ERROR("%s svcid_config load from svcid.xml failed, ret=%d", __func__, result);
  return comm::kServiceTableFailed;
}

int32_t CfgSvrSdk::init_svcid_config() {
  if (!command_line().uses_cfgsvr) return reload_svcid_config_local();
  const QOL_OS::InterruptibleScope scope(interrupted_);
  ConfigLink link;
  if (const int32_t result = link_to_slave(__func__, link)) return result;
  return update_svcid_config(link);
}

int32_t CfgSvrSdk::update_svcid_config_file(ServicesId service, const ServiceAddress& place) {
  return store_addresses(__func__, {{service, place}});
}

int32_t CfgSvrSdk::store_addresses(
    const char* caller, const std::vector<std::pair<ServicesId, ServiceAddress>>& addresses) {
  QOL_File_Lock lock;
  if (!cfgsvr::lock_folder(lock)) return table_file_failed(caller, -1);
  int32_t result = 0;
  change(table_, [&](ServiceTable& table) {
    const int32_t not_loaded = table.load();
    if (not_loaded) CFGSVR_ERROR("%s load svcid error, ret=%d", caller, not_loaded);
    bool changed = false;
    for (const auto& [service, place] : addresses)
      changed |= table.add_svcid_config_item(service, place);
    // If there is no good file, the table is saved even if it knew all these addresses.
    if (changed || not_loaded) result = table.save();
  });
  if (result != 0) return table_file_failed(caller, result);
  CFGSVR_INFO("%s succ", caller);
  return 0;
}

int32_t CfgSvrSdk::update_svcid_config(ConfigLink& link) {
  if (!command_line().uses_cfgsvr || is_app_) return 0;
  const char* const caller = __func__;
  // The daemon's own address comes first: the start may have failed to save it, as on a full disk.
  std::vector<std::pair<ServicesId, ServiceAddress>> addresses{
      {get_self_svcid(), get_self_ip_info()}};
  int32_t result = 0;
  const auto fetch = [&](ServicesId service) {
    ServiceAddress place;
    result = link.fetch_ip_info(service, &place);
    if (result != 0) {
      CFGSVR_ERROR("%s get ip info error, %u|%u, ret=%d", caller, service.services_type_,
                   service.services_id_, result);
      return false;
    }
    addresses.emplace_back(service, place);
    return true;
  };
  for (const Peer& peer : auto_connect_peers()) {
    if (fetch(peer.main) && peer.has_backup(caller, " ")) fetch(peer.backup);
    if (!link.is_connected() || QOL_OS::interrupted()) break;
  }
  const int32_t stored = store_addresses(caller, addresses);
  return link.is_connected() ? stored : result;
}

int32_t CfgSvrSdk::update_svcid_config_batch(ConfigLink& link) {
  if (!command_line().uses_cfgsvr || is_app_) return 0;
  std::vector<ServicesId> services;
  for (const Peer& peer : auto_connect_peers()) {
    services.push_back(peer.main);
    if (peer.has_backup(__func__, ", ")) services.push_back(peer.backup);
  }
  const ServicesId own = get_self_svcid();
  std::vector<CfgSvrGetIpInfoRsp> replies;
  if (const int32_t result = link.fetch_ip_info_batch(own, services, &replies)) {
    CFGSVR_ERROR("%s fetch_ip_info_batch error, %u|%u, ret=%d", __func__, own.services_type_,
                 own.services_id_, result);
    return result;
  }

  std::vector<std::pair<ServicesId, ServiceAddress>> addresses;
  for (const CfgSvrGetIpInfoRsp& reply : replies) {
    if (reply.result_ != 0) {
      CFGSVR_ERROR("%s get ip info error %u|%u result %d", __func__, reply.svc_type_, reply.svc_id_,
                   reply.result_);
      continue;
    }
    addresses.push_back(
        {{reply.svc_type_, reply.svc_id_},
         {cfgsvr::address_in_reply(reply.bind_ip_, reply.bind_port_), reply.idc_no_}});
  }
  return store_addresses(__func__, addresses);
}
