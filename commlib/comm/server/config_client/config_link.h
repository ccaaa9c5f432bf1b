// ConfigLink: a connection to one configuration server, and the questions that it answers.
//
//   cfgsvr::ConfigLink link;
//   if (link.init_plov_ex(slave) == 0) link.fetch_ip_info(service, &address);
//
// A question waits for its answer for five or ten seconds. It returns 0, a code of
// Plov_SendRecv_Package, the code that is named below for a refusal, or kReplyAboutAnother if the
// answer is about another service. Failures are logged. No question is repeated, but the next one
// connects again.
//
// Only one thread may use a link.
#pragma once

#include <cstdint>
#include <span>
#include <string>
#include <utility>
#include <vector>

#include "commlib/comm/protocol/cfgsvr_configs.ksb.h"
#include "commlib/comm/protocol/cfgsvr_services.ksb.h"
#include "commlib/comm/server/config_client/config_folder.h"
#include "commlib/comm/server/transport/send_recv_package.h"
#include "commlib/qollib/net/sockaddr.h"

namespace cfgsvr {

struct ConfigServer {
  static constexpr uint16_t kMasterPort = 9000;

  // A request says for which service it is. A master is service 1.1, and a server that the command
  // line makes the slave is 1.0. If a master names the slave, it also names the slave's service.
  static ConfigServer master_at(std::string ip) { return {{1, 1}, std::move(ip), kMasterPort}; }
  static ConfigServer configured_slave_at(std::string ip) {
    return {{1, 0}, std::move(ip), kMasterPort};
  }

  ServicesId service;
  std::string ip;
  uint16_t port = 0;

  std::string text() const;  // "type|id|ip|port"
  bool operator==(const ConfigServer&) const = default;
};

// Where a service listens, and in which data centre.
struct ServiceAddress {
  QOL_Sockaddr_In address;
  uint32_t idc = 0;
};

// How a service names itself while it doesn't know its id.
struct InstanceKey {
  uint16_t type = 0;
  uint64_t index = 0;
  bool by_game = false;
  uint32_t game_id = 0;
};

// Makes an address of the ip and the port in a reply, which are in network order.
QOL_Sockaddr_In address_in_reply(uint32_t ip, uint16_t port);

class ConfigLink {
 public:
  using Names = std::vector<std::string>;
  using NamedDigests = std::vector<std::pair<std::string, Digest>>;

  // Connects to a server, and closes the connection to an earlier one.
  int32_t init_plov_ex(const ConfigServer& server);
  const ConfigServer& server() const { return server_; }

  // False if the last question could not connect, or has lost the connection. The next question
  // would connect again, and may wait as long in vain.
  bool is_connected() const { return package_.is_connected(); }

  // A master answers these questions. If it refuses, the result is kServiceInfoRefused, or kNoSlave
  // for the questions about the slave. The record of get_svc_info() is too large for a stack.
  int32_t get_svc_info(const InstanceKey& key, CfgSvrGetSvcInfoRsp* reply);
  int32_t get_slave_cfgsvr_info(const InstanceKey& key, ConfigServer* slave);
  int32_t get_slave_cfgsvr_info_by_svcid(ServicesId own_service, ConfigServer* slave);

  // A slave answers all other questions. If it refuses one of these, the result is
  // kServiceIdRefused, or kAddressRefused for the questions about addresses. It can't refuse
  // to name files: those replies have no result.
  int32_t get_svc_id(const InstanceKey& key, CfgSvrGetSvcIdRsp* reply);
  int32_t get_svc_deploy_info(ServicesId service, std::vector<CfgSvrDeployInfo>* list);
  int32_t fetch_ip_info(ServicesId service, ServiceAddress* found);
  int32_t get_config_name_list(ServicesId own_service, Names* names);

  // Asks for the addresses of any number of services. Each reply has a result of its own.
  int32_t fetch_ip_info_batch(ServicesId own_service, std::span<const ServicesId> services,
                              std::vector<CfgSvrGetIpInfoRsp>* replies);

  // The heartbeat: asks which of these files have changed. Only the first 2048 are sent.
  int32_t get_config_update_list(ServicesId own_service, const NamedDigests& files, bool is_app,
                                 Names* changed);

  // These fetch one piece of a file, for config_download.h. If the slave refuses, the result is
  // kConfigFileFailed.
  int32_t send_config_file_req(CfgSvrGetConfigFileReq& request);
  int32_t recv_config_file_rsp(const std::string& name, CfgSvrGetConfigFileRsp* reply);

 private:
  struct Query;
  struct Outcome;

  int32_t send(const Query& query, const AppData& request);
  template <class Reply>
  int32_t receive(const Query& query, Reply* reply);
  template <class Reply>
  Outcome ask(const Query& query, const AppData& request, Reply* reply);
  template <class Reply>
  Outcome ask_by_key(const Query& query, const InstanceKey& key, Reply* reply);
  int32_t fetch_one_batch(ServicesId own_service, std::span<const ServicesId> services,
                          std::vector<CfgSvrGetIpInfoRsp>* replies);

  ConfigServer server_;
  Plov_SendRecv_Package package_;
};

}  // namespace cfgsvr
