// ConfigLink: a connection to one configuration server, and the questions that it answers.
//
//   cfgsvr::ConfigLink link;
//   if (link.init_plov_ex(slave) == 0) link.fetch_ip_info(service, &address);
//
// A question waits five or ten seconds for its answer. It gives 0, a code of
// Plov_SendRecv_Package, or the one named here for a refusal; kReplyAboutAnother tells that the
// answer was about somebody else. Each failure is logged and none is retried, but the next question
// connects again.
//
// A link belongs to one thread.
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

  static ConfigServer master_at(std::string ip) { return {{1, 1}, std::move(ip), kMasterPort}; }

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

// What a service that doesn't know its id asks by.
struct InstanceKey {
  uint16_t type = 0;
  uint64_t index = 0;
  bool by_game = false;
  uint32_t game_id = 0;
};

// Replies carry both in network order.
QOL_Sockaddr_In address_in_reply(uint32_t ip, uint16_t port);

class ConfigLink {
 public:
  using Names = std::vector<std::string>;
  using NamedDigests = std::vector<std::pair<std::string, Digest>>;

  // Connects, also in place of an earlier server.
  int32_t init_plov_ex(const ConfigServer& server);
  const ConfigServer& server() const { return server_; }

  // False once a question has found no server, or lost it: a further one may wait as long.
  bool is_connected() const { return package_.is_connected(); }

  // A master answers these, or refuses with kServiceInfoRefused, and kNoSlave where it is asked for
  // one. The first reply is too large for a stack.
  int32_t get_svc_info(const InstanceKey& key, CfgSvrGetSvcInfoRsp* reply);
  int32_t get_slave_cfgsvr_info(const InstanceKey& key, ConfigServer* slave);
  int32_t get_slave_cfgsvr_info_by_svcid(ServicesId own_service, ConfigServer* slave);

  // A slave answers the rest, or refuses with kServiceIdRefused, and kAddressRefused where it is
  // asked for one.
  int32_t get_svc_id(const InstanceKey& key, CfgSvrGetSvcIdRsp* reply);
  int32_t get_svc_deploy_info(ServicesId service, std::vector<CfgSvrDeployInfo>* list);
  int32_t fetch_ip_info(ServicesId service, ServiceAddress* found);
  int32_t get_config_name_list(ServicesId own_service, Names* names);

  // Asks about any number of services; each reply has a result of its own.
  int32_t fetch_ip_info_batch(ServicesId own_service, std::span<const ServicesId> services,
                              std::vector<CfgSvrGetIpInfoRsp>* replies);

  // The heartbeat: which of these files have changed? Only the first 2048 are asked about.
  int32_t get_config_update_list(ServicesId own_service, const NamedDigests& files, bool is_app,
                                 Names* changed);

  // One piece of a file: see config_download.h.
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
