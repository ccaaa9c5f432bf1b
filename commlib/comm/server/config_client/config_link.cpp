/*
 * Puts questions to a configuration server, with one package out and one back for a request
 * record, over the connection that the methods share. init_plov_ex() must come first, as it gives
 * package_ the server's address and the frame sizes. A public method fills a request and passes it
 * through ask() or ask_by_key() to send() and receive(). It then checks the transport code, the
 * reply's own result if there is one, and for some questions the service that the reply names. A
 * piece of a file takes two separate calls, whose order the caller must keep.
 */
#include "commlib/comm/server/config_client/config_link.h"

#include <algorithm>
#include <memory>

#include "commlib/comm/result_code.h"
#include "commlib/comm/server/config_client/client_log.h"
#include "commlib/comm/server/config_client/config_commands.h"
#include "commlib/qollib/text/bounded_copy.h"

namespace cfgsvr {

// The seconds count for the send and again for the receive, so a question with 10 may take up to
// 20. ask_by_key() alone reads request_by_game, and the other questions leave it 0.
struct ConfigLink::Query {
  uint32_t request;
  uint32_t reply;
  int32_t seconds = 10;
  uint32_t request_by_game = 0;
};

// If was_sent is false, the code comes from the send and no reply was waited for. If it is true,
// the code is that of the receive, where 0 means that a reply has been decoded, not that the
// server agreed.
struct ConfigLink::Outcome {
  int32_t code;
  bool was_sent;

  // The step that failed, as the log lines call it.
  const char* call() const { return was_sent ? "receive_svc_package" : "send_svc_package"; }
  const char* verb() const { return was_sent ? "recv" : "send"; }
};

namespace {

constexpr QOL_Time_Value kConnectTimeout(5);
// Every client names itself so in its requests, whichever service it belongs to.
constexpr uint32_t kClientUin = 10000;
// The id is unknown because a link is also needed by a service that still has to ask for its id.
// Requests that depend on the service carry it in their own record.
constexpr ServicesId kClient(6, Plov_SendRecv_Package::kUnknownId);
// 5 * 65536 is 327680 bytes, which leaves 160 bytes for each of 2048 files, with name and digest.
// If the list in the heartbeat or its names grow, this must grow too.
constexpr size_t kFrameSize = 5 * 65536;  // holds a heartbeat with 2048 long names
constexpr size_t kBigFrameSize = 10485760;

// What the service means depends on the record: in a reply about a slave it is the slave's own
// service, in the others it is the one to compare with the request.
template <class Record>
ServicesId service_in(const Record& record) {
  return {record.svc_type_, record.svc_id_};
}

template <class Record>
void set_service(Record& record, ServicesId service) {
  record.svc_type_ = service.services_type_;
  record.svc_id_ = service.services_id_;
}

template <class Record>
Record about(ServicesId service) {
  Record record{};
  set_service(record, service);
  return record;
}

// "type|id", for the log.
std::string text_of(ServicesId service) {
  return std::to_string(service.services_type_) + "|" + std::to_string(service.services_id_);
}

// A master whose slaves are all down may also answer without an address.
bool names_slave(const CfgSvrGetSlaveInfoRsp& reply) {
  // The id isn't checked, as a slave may have the id 0. A reply without a body arrives as zeros,
  // so its result looks good, but its ip of 0 makes it count as no slave.
  return reply.result_ == 0 && reply.bind_ip_ != 0;
}

// The common end of both questions about a slave. The caller's name is passed in because __func__
// would name this function in the log. It returns 0 so that the callers can return its result
// directly.
int32_t take_slave(const char* caller, const CfgSvrGetSlaveInfoRsp& reply, ConfigServer* slave) {
  const QOL_Sockaddr_In address = address_in_reply(reply.bind_ip_, reply.bind_port_);
  *slave = {service_in(reply), address.ip_text(), address.port()};
  CFGSVR_INFO("%s succ, slave |%s|", caller, slave->text().c_str());
  return 0;
}

}  // namespace

std::string ConfigServer::text() const {
  return text_of(service) + "|" + ip + "|" + std::to_string(port);
}

// Port 9000 is 0x2328. A little-endian host reads its two network bytes as 0x2823, which is 10275,
// and the swap gives 9000 again.
QOL_Sockaddr_In address_in_reply(uint32_t ip, uint16_t port) {
  return {ksb::big_endian(ip), ksb::big_endian(port)};
}

// server_ is set before anything can fail, so server() names the new server even if the connection
// isn't made. The ip pointer is taken from this copy, and so doesn't depend on how long the
// caller's argument lives.
int32_t ConfigLink::init_plov_ex(const ConfigServer& server) {
  server_ = server;
  const char* ip = server_.ip.c_str();
  if (const int32_t result = package_.set_svcinfo(ip, server.port, server.service, kClient, {},
                                                  kFrameSize, kBigFrameSize)) {
    CFGSVR_ERROR(" %s set plov svcinfo error, |%s:%d|, ret=%d", __func__, ip, server.port, result);
    return result;
  }
  // After a failure here the address stays set in package_, so a later question can still try to
  // connect.
  const int32_t result = package_.connect_server(kConnectTimeout);
  if (result != 0)
    CFGSVR_ERROR(" %s connect error, |%s:%d|, ret=%d, error:%s", __func__, ip, server.port, result,
                 last_error());
  return result;
}

int32_t ConfigLink::send(const Query& query, const AppData& request) {
  return package_.send_svc_package(kClientUin, query.request, request,
                                   QOL_Time_Value(query.seconds),
                                   /*process_handler=*/0, /*backfill_trans_id=*/0, /*option=*/0);
}

// Reply must be a plain record of fixed size. The bytes are wiped without running constructors,
// which would ruin a member that owns memory, such as a std::string.
template <class Reply>
int32_t ConfigLink::receive(const Query& query, Reply* reply) {
  // A reply without a body stands for zeros, but receive_svc_package() then leaves the record as it
  // is.
  std::memset(static_cast<void*>(reply), 0, sizeof(*reply));
  // As others aren't skipped, a package with an unexpected command ends the question with an error
  // instead of being passed over until the right one comes.
  return package_.receive_svc_package(query.reply, *reply, /*skip_others=*/false,
                                      QOL_Time_Value(query.seconds));
}

template <class Reply>
ConfigLink::Outcome ConfigLink::ask(const Query& query, const AppData& request, Reply* reply) {
  // When the send fails, *reply is left as it was. Once the request is out, *reply is overwritten,
  // whether or not an answer comes.
  if (const int32_t result = send(query, request)) return {result, false};
  return {receive(query, reply), true};
}

// The requests for the id, the slave and the whole information have the same fields.
template <class Reply>
ConfigLink::Outcome ConfigLink::ask_by_key(const Query& query, const InstanceKey& key,
                                           Reply* reply) {
  // Both forms have the same reply command, so only the request command is exchanged. This record
  // takes the index without a cast, and braces don't allow narrowing, so it keeps all 64 bits. In
  // the other form an index of 65538 would arrive as 2.
  if (key.by_game) {
    CfgSvrGetSvcIdReq request{{}, key.game_id, key.type, key.index};
    return ask({query.request_by_game, query.reply, query.seconds}, request, reply);
  }
  // This record has only 16 bits for the index, so higher bits of -i are ignored.
  CfgSvrGetSvcIdNoGameReq request{{}, key.type, static_cast<uint16_t>(key.index)};
  return ask(query, request, reply);
}

int32_t ConfigLink::get_svc_info(const InstanceKey& key, CfgSvrGetSvcInfoRsp* reply) {
  constexpr Query kQuery{
      .request = kInfo, .reply = kInfoReply, .seconds = 5, .request_by_game = kInfoByGame};
  if (const Outcome asked = ask_by_key(kQuery, key, reply); asked.code != 0) {
    CFGSVR_ERROR(" %s %s failed, svc_type=%u, svc_index=%" PRIu64 ", ret=%d", __func__,
                 asked.call(), key.type, key.index, asked.code);
    return asked.code;
  }
  // A reply without a body passes as well, and then the caller gets a record of zeros together
  // with 0.
  if (reply->result_ == 0) return 0;
  CFGSVR_ERROR(" %s get svc info failed, svc_type=%u, svc_index=%" PRIu64 ", result=%d", __func__,
               key.type, key.index, reply->result_);
  return comm::kServiceInfoRefused;
}

int32_t ConfigLink::get_slave_cfgsvr_info(const InstanceKey& key, ConfigServer* slave) {
  constexpr Query kQuery{
      .request = kSlave, .reply = kSlaveReply, .seconds = 5, .request_by_game = kSlaveByGame};
  // The reply is kept apart from *slave, which therefore changes only on success.
  CfgSvrGetSlaveInfoRsp reply;
  if (const Outcome asked = ask_by_key(kQuery, key, &reply); asked.code != 0) {
    CFGSVR_ERROR("%s %s failed, type=%u, index=%" PRIu64 ", ret=%d, error:%s", __func__,
                 asked.call(), key.type, key.index, asked.code, last_error());
    return asked.code;
  }
  // The line below may log result=0, namely when the master had no error but gave no address.
  if (names_slave(reply)) return take_slave(__func__, reply, slave);
  CFGSVR_ERROR("%s get failed, type=%u, index=%" PRIu64 ", result=%d", __func__, key.type,
               key.index, reply.result_);
  return comm::kNoSlave;
}

int32_t ConfigLink::get_slave_cfgsvr_info_by_svcid(ServicesId own_service, ConfigServer* slave) {
  auto request = about<CfgSvrGetSlaveInfoBySvcidReq>(own_service);
  CfgSvrGetSlaveInfoRsp reply;
  // Without a number of seconds the Query keeps its 10, while the question by InstanceKey waits 5.
  if (const Outcome asked = ask({kSlaveByService, kSlaveByServiceReply}, request, &reply);
      asked.code != 0) {
    CFGSVR_ERROR("%s %s failed, type=%u, id=%u, ret=%d, error:%s", __func__, asked.call(),
                 request.svc_type_, request.svc_id_, asked.code, last_error());
    return asked.code;
  }
  if (names_slave(reply)) return take_slave(__func__, reply, slave);
  CFGSVR_ERROR("%s get failed, type=%u, id=%u, result=%d", __func__, request.svc_type_,
               request.svc_id_, reply.result_);
  return comm::kNoSlave;
}

int32_t ConfigLink::get_svc_id(const InstanceKey& key, CfgSvrGetSvcIdRsp* reply) {
  constexpr Query kQuery{.request = kId, .reply = kIdReply, .request_by_game = kIdByGame};
  if (const Outcome asked = ask_by_key(kQuery, key, reply); asked.code != 0) {
    CFGSVR_ERROR("%s %s failed, |%u|%" PRIu64 "|, ret=%d, error:%s", __func__, asked.call(),
                 key.type, key.index, asked.code, last_error());
    return asked.code;
  }
  if (reply->result_ != 0) {
    CFGSVR_ERROR("%s get svcid failed, |%u|%" PRIu64 "|, result=%d", __func__, key.type, key.index,
                 reply->result_);
    return comm::kServiceIdRefused;
  }
  // The world is cut to 16 bits, as CfgSvrSdk::get_svc_id() does when it stores it, so the log
  // shows the value that is used.
  CFGSVR_INFO("%s succ, svc_type=%u, index=%" PRIu64 ", svc_id=%u, game_id=%u, idc_no=%u, world=%u",
              __func__, key.type, key.index, reply->svc_id_, reply->game_id_, reply->idc_no_,
              static_cast<uint16_t>(reply->world_id_));
  return 0;
}

int32_t ConfigLink::get_svc_deploy_info(ServicesId service, std::vector<CfgSvrDeployInfo>* list) {
  auto request = about<CfgSvrGetDeployInfoReq>(service);
  const auto reply = std::make_unique<CfgSvrGetDeployInfoRsp>();
  const std::string who = text_of(service);
  if (const Outcome asked = ask({kDeployments, kDeploymentsReply}, request, reply.get());
      asked.code != 0) {
    CFGSVR_ERROR("%s %s failed, |%s|, ret=%d, error:%s", __func__, asked.call(), who.c_str(),
                 asked.code, last_error());
    return asked.code;
  }
  if (reply->result_ != 0) {
    CFGSVR_ERROR("%s get failed, |%s|, result=%d", __func__, who.c_str(), reply->result_);
    return comm::kServiceIdRefused;
  }
  CFGSVR_INFO("%s %s, deploy_info_num=%u", __func__, who.c_str(), reply->deploy_info_num_);
  // Earlier contents of the list are dropped here, and not before, so after a failure the caller
  // still has the old list. With no deployments it becomes empty.
  list->assign(reply->deploy_info_, reply->deploy_info_ + reply->deploy_info_num_);
  return 0;
}

int32_t ConfigLink::fetch_ip_info(ServicesId service, ServiceAddress* found) {
  auto request = about<CfgSvrGetIpInfoReq>(service);
  CfgSvrGetIpInfoRsp reply;
  const std::string who = text_of(service);
  if (const Outcome asked = ask({kAddress, kAddressReply}, request, &reply); asked.code != 0) {
    CFGSVR_ERROR("%s %s failed, %s, ret=%d, error:%s", __func__, asked.call(), who.c_str(),
                 asked.code, last_error());
    return asked.code;
  }
  if (reply.result_ != 0) {
    CFGSVR_ERROR("%s get ip failed, %s, result=%d", __func__, who.c_str(), reply.result_);
    return comm::kAddressRefused;
  }
  // This also catches a reply without a body: its result of 0 passes the check above, but its
  // service is 0|0 and not the one asked for.
  if (service_in(reply) != service) {
    CFGSVR_ERROR("%s get wrong rsp, rsp_svc_info %s, req_svc_info %s", __func__,
                 text_of(service_in(reply)).c_str(), who.c_str());
    return comm::kReplyAboutAnother;
  }
  *found = {address_in_reply(reply.bind_ip_, reply.bind_port_), reply.idc_no_};
  CFGSVR_INFO("%s get ip succ, %s|%u|%u, %s", __func__, found->address.ip_text().c_str(),
              found->address.port(), found->idc, who.c_str());
  return 0;
}

// Splits the services into batches that fit the request's array, one question after the other.
// With room for n, a list of 2n + 1 takes three requests. An empty list sends nothing and returns
// 0 with no replies.
int32_t ConfigLink::fetch_ip_info_batch(ServicesId own_service,
                                        std::span<const ServicesId> services,
                                        std::vector<CfgSvrGetIpInfoRsp>* replies) {
  constexpr size_t kMost = std::extent_v<decltype(CfgSvrGetIpInfoBatchReq::svc_info_list_)>;
  replies->clear();
  while (!services.empty()) {
    const auto batch = services.first(std::min(services.size(), kMost));
    // The first batch that fails ends the call. The replies of the batches before it stay in the
    // vector, so after an error it may be partly filled.
    if (const int32_t result = fetch_one_batch(own_service, batch, replies)) return result;
    services = services.subspan(batch.size());
  }
  return 0;
}

int32_t ConfigLink::fetch_one_batch(ServicesId own_service, std::span<const ServicesId> services,
                                    std::vector<CfgSvrGetIpInfoRsp>* replies) {
  // The log names the public method, as __func__ would give the name of this helper.
  constexpr char kCaller[] = "fetch_ip_info_batch";
  const auto request = std::make_unique<CfgSvrGetIpInfoBatchReq>();
  set_service(*request, own_service);
  // svc_num_ starts at 0, as make_unique clears the record, and serves as index and count. Nothing
  // is checked here: the caller must pass no more services than the array holds.
  for (const ServicesId service : services)
    set_service(request->svc_info_list_[request->svc_num_++], service);

  const auto reply = std::make_unique<CfgSvrGetIpInfoBatchRsp>();
  const std::string who = text_of(own_service);
  if (const Outcome asked = ask({kAddresses, kAddressesReply}, *request, reply.get());
      asked.code != 0) {
    CFGSVR_ERROR("%s%s %s failed, %s, ret=%d, error:%s", kCaller, asked.was_sent ? "," : "",
                 asked.call(), who.c_str(), asked.code, last_error());
    return asked.code;
  }
  if (reply->result_ != 0) {
    CFGSVR_ERROR("%s get ip failed, %s, result=%d", kCaller, who.c_str(), reply->result_);
    return comm::kAddressRefused;
  }
  // Here the reply names the service that asks, not those that it asks about.
  if (service_in(*reply) != own_service) {
    CFGSVR_ERROR("%s get wrong rsp, batch_req %s, batch_rsp %s", kCaller, who.c_str(),
                 text_of(service_in(*reply)).c_str());
    return comm::kReplyAboutAnother;
  }
  // The entries are added as they come. Their own results aren't checked, nor their number
  // compared with the batch, so the caller must look at the result and service of each.
  replies->insert(replies->end(), reply->svc_info_list_, reply->svc_info_list_ + reply->svc_num_);
  return 0;
}

int32_t ConfigLink::get_config_name_list(ServicesId own_service, Names* names) {
  auto request = about<CfgSvrGetConfigNameListReq>(own_service);
  const auto reply = std::make_unique<CfgSvrGetConfigNameListRsp>();
  const std::string who = text_of(own_service);
  if (const Outcome asked = ask({kNames, kNamesReply}, request, reply.get()); asked.code != 0) {
    CFGSVR_ERROR("%s %s pkg error, |%s|, ret=%d, error:%s", __func__, asked.verb(), who.c_str(),
                 asked.code, last_error());
    return asked.code;
  }
  // The reply has no result, so this is the only check of its contents. It also stops a reply
  // without a body, which would otherwise pass for an empty list of names.
  if (service_in(*reply) != own_service) {
    CFGSVR_ERROR("%s recv other rsp and ingore, rsp_svc_info %s, self_svc_info %s", __func__,
                 text_of(service_in(*reply)).c_str(), who.c_str());
    return comm::kReplyAboutAnother;
  }
  CFGSVR_INFO("%s get succ, cfg_num=%u", __func__, reply->cfg_num_);
  names->assign(reply->cfg_name_list_, reply->cfg_name_list_ + reply->cfg_num_);
  return 0;
}

int32_t ConfigLink::get_config_update_list(ServicesId own_service, const NamedDigests& files,
                                           bool is_app, Names* changed) {
  CFGSVR_INFO("%s heartbeat to slave cfgsvr %s", __func__, server_.text().c_str());
  const auto request = std::make_unique<CfgSvrGetConfigUpdateListReq>();
  set_service(*request, own_service);
  request->is_app_ = is_app;
  for (const auto& [name, digest] : files) {
    // Checked before an entry is written, so the array can't overflow. Of 2050 files the last two
    // are left out, and the server isn't asked about them.
    if (request->cfg_num_ == std::size(request->cfg_md5_info_)) {
      CFGSVR_ERROR("%s too many config names, only %u of %zu are sent", __func__, request->cfg_num_,
                   files.size());
      break;
    }
    CfgSvrCfgMd5Info& info = request->cfg_md5_info_[request->cfg_num_++];
    QOL_LIB::bounded_strcpy(info.cfg_name_, name.c_str());
    // The copy takes the whole digest without a check for room, so cfg_md5_ must be at least as
    // long as Digest.
    std::ranges::copy(digest, info.cfg_md5_);
  }

  const auto reply = std::make_unique<CfgSvrGetConfigUpdateListRsp>();
  const std::string who = text_of(own_service);
  if (const Outcome asked = ask({kHeartbeat, kHeartbeatReply}, *request, reply.get());
      asked.code != 0) {
    CFGSVR_ERROR("%s %s pkg error, |%s|, ret=%d, error:%s", __func__, asked.verb(), who.c_str(),
                 asked.code, last_error());
    return asked.code;
  }
  if (service_in(*reply) != own_service) {
    CFGSVR_ERROR("%s recv others rsp and ingore, rsp_svc_info %s, self_svc_info %s", __func__,
                 text_of(service_in(*reply)).c_str(), who.c_str());
    return comm::kReplyAboutAnother;
  }
  // An answer that names no file empties the list, so old names don't look like changes. On the
  // failures above the list is left alone.
  changed->assign(reply->cfg_name_, reply->cfg_name_ + reply->cfg_num_);
  for (const std::string& name : *changed) CFGSVR_ERROR(" %s need updated", name.c_str());
  return 0;
}

// The first half of a question. recv_config_file_rsp() must follow before another question uses
// this link, or that one may meet the reply to this request.
int32_t ConfigLink::send_config_file_req(CfgSvrGetConfigFileReq& request) {
  const int32_t result = send({kFile, kFileReply}, request);
  if (result != 0)
    CFGSVR_ERROR("%s send pkg error, %s, ret=%d, error:%s", __func__,
                 request.cfg_base_info_.cfg_name_, result, last_error());
  return result;
}

// The name serves only for the log. A reply without a body counts as success here, with all fields
// 0, so the caller has to check what the piece contains.
int32_t ConfigLink::recv_config_file_rsp(const std::string& name, CfgSvrGetConfigFileRsp* reply) {
  if (const int32_t result = receive({kFile, kFileReply}, reply)) {
    CFGSVR_ERROR("%s recv pkg error, %s, ret=%d, error:%s", __func__, name.c_str(), result,
                 last_error());
    return result;
  }
  if (reply->result_ == 0) return 0;
  CFGSVR_ERROR("%s get config error, %s, result=%d", __func__, name.c_str(), reply->result_);
  return comm::kConfigFileFailed;
}

}  // namespace cfgsvr
