// How CfgSvrSdk starts: from local files, or with a configuration server. It tries one server after
// another, until it has what it needs.
//
// The client's thread doesn't run yet. A signal handler may run at any time. It only sets
// interrupted_, which ends all waits here. Other processes may start in the same folder: see
// config_folder.cpp.
#include <algorithm>

#include "commlib/comm/result_code.h"
#include "commlib/comm/server/config_client/client_log.h"
#include "commlib/comm/server/config_client/config_server_client.h"
#include "commlib/comm/server/settings/server_config.h"
#include "commlib/qollib/os/address/host_address.h"
#include "commlib/qollib/os/thread/interruption.h"

using cfgsvr::ConfigServer;
using cfgsvr::kAddressListFile;
using cfgsvr::kDeploymentFile;

namespace {

QOL_Sockaddr_In this_host(uint16_t port) {
  std::string ip = "127.0.0.1";
  QOL_OS::get_local_ip(&ip);
  return {ip.c_str(), port};
}

}  // namespace

int32_t CfgSvrSdk::init(bool is_app) {
  const QOL_OS::InterruptibleScope scope(interrupted_);
  is_app_ = is_app;
  if (const int32_t result = take_service_type()) return result;
  return command_line().uses_cfgsvr ? init_by_cfgsvr() : init_local();
}

int32_t CfgSvrSdk::take_service_type() {
  if (const uint16_t type = Comm_Svrd_Config::instance().own_service().services_type_)
    set_service_type(type);
  if (get_service_type() != 0) return 0;
  CFGSVR_ERROR(" init cannot get service type. use -t to set service type");
  return comm::kNoServiceType;
}

int32_t CfgSvrSdk::init_local() {
  if (command_line().has_own_id) update_self_svcid_config();
  const bool has_table = load_table() == 0;
  if (get_service_type() != kTypeWithoutTable) {
    if (!has_table) {
      CFGSVR_ERROR(" init local start but not find svcid.xml, exit now");
      return comm::kServiceTableFailed;
    }
    change(self_, [](Self& self) {
      if (self.deployment.load_from_file(kDeploymentFile) != 0)
        CFGSVR_ERROR(" init local start but not find %s, will continue", kDeploymentFile);
    });
  }
  CFGSVR_INFO(" init start succ in local -------------------");
  return 0;
}

int32_t CfgSvrSdk::init_by_cfgsvr() {
  // Only the bus daemon writes the id of -I into braksvrd.xml. An application gets that file from
  // the server.
  if (command_line().has_own_id && !is_app_) update_self_svcid_config();
  if (command_line().has_domain) {
    QOL_LOG(QOL_LIB::kLogInfo, "[TAG:][%s] start with domain: %s", __func__,
            command_line().cfgsvr_domain.c_str());
    if (const int32_t result = finder_.parse_cfgsvr_ip_by_domain()) return result;
    if (const int32_t result = init_by_cfgsvr(finder_.configured_address())) return result;
    // The start goes on as if -a had given this address, so the server is asked a second time. That
    // is quick, as the files are current by then.
  }

  std::unique_lock guard(names_mutex_);
  const std::set<std::string> known_names = names_;
  guard.unlock();
  const auto starts = [&](const std::string& ip) {
    if (QOL_OS::interrupted()) return false;
    if (init_by_cfgsvr(ip) == 0) return true;
    const std::lock_guard again(names_mutex_);
    names_ = known_names;  // the next server may not have the files that this one named
    return false;
  };
  if (const std::string ip = finder_.configured_address(); !ip.empty()) {
    CFGSVR_INFO(" init try to start with cfgsvr ip passed by command line");
    if (starts(ip)) {
      finder_.keep_master_as_backup();
      return 0;
    }
  }
  std::vector<std::string> listed;
  if (const int32_t result = cfgsvr::get_cfgsvr_iplist_from_file(kAddressListFile, &listed)) {
    CFGSVR_ERROR(" get_cfgsvr_iplist from file %s error, ret=%d", kAddressListFile, result);
  } else {
    CFGSVR_INFO(" init try to start with cfgsvr iplist in file %s ", kAddressListFile);
    if (std::ranges::any_of(listed, starts)) return 0;
  }
  CFGSVR_INFO(" init try to start with cfgsvrsdk builtin iplist");
  if (std::ranges::any_of(cfgsvr::builtin_addresses(), starts)) return 0;
  CFGSVR_ERROR(" init by cfgsvr failed, found no cfgsvr ip available");
  return comm::kNoConfigServer;
}

int32_t CfgSvrSdk::init_by_cfgsvr(const std::string& master_ip) {
  const char* ip = master_ip.c_str();
  CFGSVR_INFO(" init with cfgsvr %s now ----", ip);
  ConfigLink link;
  if (const int32_t result = link.init_plov_ex(finder_.turn_to_master(master_ip))) {
    CFGSVR_ERROR(" %s init plov with ip %s error, ret=%d", __func__, ip, result);
    return comm::kMasterUnreachable;
  }
  const ConfigServer master = link.server();
  const auto info = std::make_unique<CfgSvrGetSvcInfoRsp>();
  if (const int32_t result = get_svc_info(link, info.get())) {
    CFGSVR_ERROR(" %s get svc info from cfgsvr %s error, ret=%d", __func__, ip, result);
    return comm::kServiceInfoRefused;
  }
  const bool slave_is_noted = take_slave_from(*info, master);
  if (save_deployment() != 0) CFGSVR_ERROR(" init write %s error, will continue", kDeploymentFile);

  int32_t result = fetch_from_slave(link);
  if (result != 0 && slave_is_noted) {
    // The noted slave may be gone for good, so the master takes its place.
    CFGSVR_INFO(" init will use master cfgsvr in place of %s", get_slave().text().c_str());
    change(self_, [&](Self& self) { self.slave = master; });
    result = fetch_from_slave(link);
  }
  if (result == 0) CFGSVR_INFO(" init start succ with cfgsvr %s ----------------", ip);
  return result;
}

int32_t CfgSvrSdk::fetch_from_slave(ConfigLink& link) {
  if (const int32_t result = link.init_plov_ex(get_slave())) {
    CFGSVR_ERROR(" init plov to slave cfgsvr %s error, ret=%d", link.server().text().c_str(),
                 result);
    return result;
  }
  const int32_t result = get_config_file(link);
  if (result != 0) CFGSVR_ERROR(" init get_config_file error, ret=%d", result);
  return result;
}

// Asks the master about this service, and takes over everything that it says except the slave.
int32_t CfgSvrSdk::get_svc_info(ConfigLink& master, CfgSvrGetSvcInfoRsp* info) {
  const cfgsvr::InstanceKey key = instance_key();
  if (const int32_t result = master.get_svc_info(key, info)) return result;

  ServiceAddress place{cfgsvr::address_in_reply(info->bind_ip_, info->bind_port_), info->idc_no_};
  // A service that is deployed by game listens on the host on which it was started.
  if (key.by_game) place.address = this_host(place.address.port());
  change(self_, [&](Self& self) {
    self.service.services_id_ = info->svc_id_;
    self.place = place;
    self.deployment.game_id_ = info->game_id_;
    self.deployment.idc_no_ = info->idc_no_;
    self.deployment.world_ = static_cast<uint16_t>(info->world_);
    self.set_deployments({info->deploy_info_, info->deploy_info_num_});
  });
  CFGSVR_INFO(" %s svc_type=%u, svc_id=%u, index=%" PRIu64
              ", game_id=%u, idc_no=%u, world=%u, %s:%u",
              __func__, key.type, info->svc_id_, key.index, info->game_id_, info->idc_no_,
              get_world(), place.address.ip_text().c_str(), place.address.port());
  update_svcid_config_file(get_self_svcid(), place);

  CFGSVR_INFO(" %s get cfg name list succ, cfg_num=%u", __func__, info->cfg_num_);
  for (uint32_t i = 0; i < info->cfg_num_; ++i) update_config_name_list(info->cfg_name_list_[i]);
  return 0;
}

// Sets the slave: the configured one, or the one that the master names, or the one that an earlier
// run has noted, or the master itself. Returns true if it is the noted one.
bool CfgSvrSdk::take_slave_from(const CfgSvrGetSvcInfoRsp& info, const ConfigServer& master) {
  constexpr const char* kCaller = "get_svc_info";
  bool is_noted = false;
  change(self_, [&](Self& self) {
    if (finder_.is_slave_configured()) {
      self.set_slave(finder_.set_slave_cfgsvr_info_if_domain());
    } else if (info.slave_svc_id_ != 0) {
      const auto address = cfgsvr::address_in_reply(info.slave_bind_ip_, info.slave_bind_port_);
      self.set_slave(
          {{info.slave_svc_type_, info.slave_svc_id_}, address.ip_text(), address.port()});
      CFGSVR_INFO(" %s get slave cfgsvr |%s|", kCaller, self.slave.text().c_str());
    } else if ((is_noted = self.take_noted_slave())) {
      CFGSVR_INFO(" %s get slave cfgsvr info from %s", kCaller, kDeploymentFile);
    } else {
      CFGSVR_INFO(" %s get slave cfgsvr failed, will use master cfgsvr", kCaller);
      self.slave = master;
    }
  });
  return is_noted;
}

int32_t CfgSvrSdk::init_by_slave_cfgsvr() {
  const QOL_OS::InterruptibleScope scope(interrupted_);
  if (const int32_t result = take_service_type()) return result;

  ConfigServer slave;
  int32_t result = finder_.get_slave_cfgsvr_info(instance_key(), &slave);
  change(self_, [&](Self& self) {
    if (result == 0) {
      self.set_slave(slave);
    } else if (self.take_noted_slave()) {
      CFGSVR_INFO(" init Get slave cfgsvr info from %s", kDeploymentFile);
      result = 0;
    }
  });
  if (result != 0) {
    CFGSVR_ERROR(" init Get slave cfgsvr info error and load cfgsdk config error");
    return result;
  }

  ConfigLink link;
  if ((result = link.init_plov_ex(get_slave())) != 0) {
    CFGSVR_ERROR(" init init plov to slave cfgsvr %s error, ret=%d", link.server().text().c_str(),
                 result);
    return result;
  }
  if ((result = get_svc_id(link)) != 0 || (result = load_self_deploy_info(link)) != 0)
    return result;
  update_self_ip_info();
  if (save_deployment() != 0) CFGSVR_ERROR("init Write %s error, continue", kDeploymentFile);
  if ((result = get_config_name_list(link)) != 0) {
    CFGSVR_ERROR("init get_config_name_list error, ret=%d", result);
  } else if ((result = get_config_file(link)) != 0) {
    CFGSVR_ERROR("init get_config_file error, ret=%d", result);
  } else {
    CFGSVR_INFO("init start succ with cfgsvr ----------------");
  }
  return result;
}

int32_t CfgSvrSdk::get_config_name_list(ConfigLink& link) {
  ConfigLink::Names names;
  if (const int32_t result = link.get_config_name_list(get_self_svcid(), &names)) return result;
  const std::lock_guard guard(names_mutex_);
  names_ = {names.begin(), names.end()};
  return 0;
}

// Writes what the command line says about this service into the table and into braksvrd.xml.
int32_t CfgSvrSdk::update_self_svcid_config() {
  const ServicesId service(get_service_type(), command_line().service.services_id_);
  const uint16_t port = command_line().listen_port;
  if (port == 0 && service.services_type_ != kTypeWithoutTable) {
    QOL_LOG(QOL_LIB::kLogError, "[TAG:][%s] not specify listen port.", __func__);
    return comm::kMissingArgument;
  }
  update_svcid_config_file(service, {this_host(port)});

  QOL_File_Lock lock;
  const int32_t result =
      cfgsvr::lock_folder(lock) ? Comm_Svrd_Config::instance().update_brak_self_svcid(service) : -1;
  if (result != 0) CFGSVR_ERROR("%s error, ret=%d", __func__, result);
  return result;
}

int32_t CfgSvrSdk::update_self_ip_info() {
  ServiceAddress place;
  if (const int32_t result = get_ip_info(get_self_svcid(), &place)) {
    CFGSVR_ERROR("%s error, ret=%d", __func__, result);
    return comm::kServiceUnknown;
  }
  change(self_, [&](Self& self) { self.place = place; });
  return update_svcid_config_file(get_self_svcid(), place);
}
