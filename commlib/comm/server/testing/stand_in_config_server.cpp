// The acceptor's thread adds connections to connections_. Each of them has a thread that answers,
// and must stay where it is in memory, so this is a list. kill() uses the list after the acceptor's
// thread has ended. The members behind mutex_ are shared by the test and the answering threads.
#include "commlib/comm/server/testing/stand_in_config_server.h"

#include <arpa/inet.h>

#include <algorithm>
#include <cstring>

#include "commlib/comm/server/testing/frames.h"
#include "commlib/comm/server/transport/frame_pieces.h"
#include "commlib/qollib/hash/md5.h"
#include "commlib/qollib/text/bounded_copy.h"

namespace {

constexpr uint32_t kOwnId = 7, kGame = 100, kIdc = 9, kWorld = 3;
constexpr uint16_t kSlaveType = 2;
constexpr uint32_t kServicesIp = 10 << 24 | 1;

// Reads a request, and joins its pieces if it comes in several. Returns false at the end of the
// connection.
bool read_request(LoopbackSocket& peer, Comm_App_Frame* head, std::string* body) {
  // serve() passes the same string for each request, so what the last one left must go first.
  body->clear();
  for (bool more = true; more;) {
    if (peer.recv_n(head, sizeof(*head)) <= 0) return false;
    head->framehead_ntoh();
    // This must be decided before the second header is read, as that one overwrites *head and with
    // it the piece's command.
    more = frame_pieces::is_piece(*head) && head->frame_command_ != frame_pieces::kLastPieceCommand;
    // A piece has two headers in a row. After this step *head holds the inner one, which gives the
    // length of the data that follow, and from which serve() later takes the command.
    if (frame_pieces::is_piece(*head)) {
      if (peer.recv_n(head, sizeof(*head)) <= 0) return false;
      head->framehead_ntoh();
    }
    std::string data(head->frame_len_ - sizeof(*head), '\0');
    if (peer.recv_n(data.data(), data.size()) <= 0) return false;
    *body += data;
  }
  return true;
}

template <class Record>
void add_deployments(Record& reply) {
  // Both kinds of reply that list deployments name these fields alike, so one template fills them.
  // The entries differ in their world alone: 3 and 4.
  reply.deploy_info_num_ = 2;
  reply.deploy_info_[0] = {{}, kGame, kIdc, kWorld};
  reply.deploy_info_[1] = {{}, kGame, kIdc, kWorld + 1};
}

template <class Record>
void add_names(Record& reply, const std::map<std::string, std::string>& files) {
  // Names are appended at cfg_num_, which must be 0 in a new reply. They come in the map's order,
  // sorted by name.
  for (const auto& [name, content] : files)
    QOL_LIB::bounded_strcpy(reply.cfg_name_list_[reply.cfg_num_++], name.c_str());
}

// Makes a reply about the service that the request names.
template <class Record>
std::unique_ptr<Record> about(const CfgSvrSvcKey& service) {
  auto reply = std::make_unique<Record>();
  reply->svc_type_ = service.svc_type_;
  reply->svc_id_ = service.svc_id_;
  return reply;
}

// The result is 1 for the id 404 and otherwise 0. Address and port are in network order. The port
// is the low 16 bits of the id: 7 gives port 7, and so does 65543.
CfgSvrGetIpInfoRsp address_of(uint16_t type, uint32_t id) {
  const int32_t result = id == StandInConfigServer::kUnknownId;
  return {{}, result, type, id, htonl(kServicesIp), htons(static_cast<uint16_t>(id)), kIdc};
}

bool has_digest(const std::string& content, const uint8_t* digest) {
  uint8_t own[QOL_LIB::kMd5Bytes];
  return memcmp(QOL_LIB::md5(content.data(), content.size(), own), digest, sizeof(own)) == 0;
}

}  // namespace

StandInConfigServer::StandInConfigServer() {
  // The thread is started in the body, not in the initializer list, because acceptor_ is declared
  // before mutex_ and the maps, and an answering thread needs those to exist.
  acceptor_ = std::thread([this] {
    while (!killed_) {
      LoopbackSocket peer = listener_.accept();
      // A failed accept() leads back to the test of killed_, which is how the loop ends after
      // stop_listening().
      if (peer.get_handle() < 0) continue;
      // The pair goes into the list with an empty thread first, so that the real thread can get a
      // reference to the socket in its final place.
      auto& connection = connections_.emplace_back(std::move(peer), std::thread());
      connection.second = std::thread([this, &connection] { serve(connection.first); });
    }
  });
}

void StandInConfigServer::kill() {
  // A test may call kill() before the destructor does. The second call must do nothing, as a
  // thread can't be joined twice.
  if (killed_.exchange(true)) return;
  // killed_ is already set here, so when accept() gives up, the acceptor's loop ends and join()
  // returns.
  listener_.stop_listening();
  acceptor_.join();
  for (auto& [peer, thread] : connections_) {
    // The shutdown ends a blocked read, so read_request() returns false and serve() returns.
    // Without it, join() would wait until the client hangs up. kill() doesn't hold mutex_ here,
    // because an answering thread may need it to finish.
    peer.shutdown(SHUT_RDWR);
    thread.join();
  }
  connections_.clear();
}

// The slave's address is copied, so this server goes on naming the slave after the slave has been
// killed. With the id 0 the replies are as if there were no slave.
void StandInConfigServer::assign(const StandInConfigServer& slave, uint32_t id) {
  const std::lock_guard guard(mutex_);
  slave_address_ = slave.listener_.address();
  slave_id_ = id;
}

void StandInConfigServer::put_file(const std::string& name, const std::string& content) {
  const std::lock_guard guard(mutex_);
  // New content under a known name replaces the old. The client's digest then no longer matches,
  // so the next heartbeat names the file.
  files_[name] = content;
}

// A later change for the same request replaces the earlier one, and an empty function removes it.
// serve() calls the change while it holds mutex_, so the change must not call methods of this
// server that lock it, such as put_file() or count(): that would be a deadlock.
void StandInConfigServer::spoil(cfgsvr::Command request, std::function<void(Reply&)> change) {
  const std::lock_guard guard(mutex_);
  spoilers_[request] = std::move(change);
}

std::vector<std::string> StandInConfigServer::bodies_of(cfgsvr::Command request) const {
  const std::lock_guard guard(mutex_);
  std::vector<std::string> bodies;
  // Requests with equal keys keep the order in which they were inserted, so index 0 is the oldest.
  // The bodies are copied, as answering threads may add more once the lock is gone.
  for (auto [next, end] = requests_.equal_range(request); next != end; ++next)
    bodies.push_back(next->second);
  return bodies;
}

std::string StandInConfigServer::packed(const AppData& record) {
  // Each thread has its own buffer, because two servers can pack at the same moment, each under
  // its own mutex. The caller gets a copy of the used part.
  thread_local std::string body(300000, '\0');
  size_t used = 0;
  record.pack(body.data(), body.size(), &used);
  return body.substr(0, used);
}

void StandInConfigServer::serve(LoopbackSocket& peer) {
  Comm_App_Frame request;
  for (std::string body; read_request(peer, &request, &body);) {
    const uint32_t command = request.frame_command_;
    std::unique_lock guard(mutex_);
    // The request is recorded before the reply leaves, so a test that has seen the effect of a
    // reply also finds the request in count().
    requests_.emplace(command, body);
    Reply reply = answer(command, body);
    // For a command without a change, operator[] inserts an empty function, which is skipped. This
    // writes to the map, so the lock is needed here too.
    if (const auto& change = spoilers_[command]) change(reply);
    // Sending happens without the lock, so a client that reads slowly can't hold up the test or
    // the other connections.
    guard.unlock();
    if (reply.command == 0) continue;

    Comm_App_Frame head(reply.command);
    head.fill_reply_framehead(request);
    std::string frame = make_frame(head, reply.body);
    // make_frame() sets the length in host order, so the header is converted after it and not
    // before.
    frame_in(frame).framehead_hton();
    peer.send_n(frame.data(), frame.size());
  }
}

StandInConfigServer::Reply StandInConfigServer::answer(uint32_t command, const std::string& body) {
  // A request begins with a service's type and id, or with its type and index, or with a game and
  // the service's type.
  const CfgSvrSvcKey service = *unpacked<CfgSvrSvcKey>(body);
  // The cases below use `service` or `type` according to how their request begins. For a request
  // that begins with a game, `service` holds misplaced fields and isn't used.
  const uint16_t type = command == kInfoByGame || command == kIdByGame
                            ? unpacked<CfgSvrGetSvcIdReq>(body)->svc_type_
                            : unpacked<CfgSvrGetSvcIdNoGameReq>(body)->svc_type_;
  switch (command) {
    case kInfo:
    case kInfoByGame:
      return answer_info(type);
    case kSlave:
    case kSlaveByGame:
      return answer_slave(kSlaveReply);
    case kSlaveByService:
      return answer_slave(kSlaveByServiceReply);
    case kId:
    case kIdByGame: {
      CfgSvrGetSvcIdRsp reply{{}, 0, type, kOwnId, kGame, kIdc, kWorld};
      return {kIdReply, packed(reply)};
    }
    case kDeployments: {
      const auto reply = about<CfgSvrGetDeployInfoRsp>(service);
      add_deployments(*reply);
      return {kDeploymentsReply, packed(*reply)};
    }
    case kAddress: {
      CfgSvrGetIpInfoRsp reply = address_of(service.svc_type_, service.svc_id_);
      return {kAddressReply, packed(reply)};
    }
    case kAddresses: {
      const auto request = unpacked<CfgSvrGetIpInfoBatchReq>(body);
      const auto reply = about<CfgSvrGetIpInfoBatchRsp>(service);
      // Answers keep the order of the questions. An unknown id gets an entry with result 1 and
      // doesn't spoil the rest of the batch.
      for (const CfgSvrGetIpInfoReq& asked : std::span(request->svc_info_list_, request->svc_num_))
        reply->svc_info_list_[reply->svc_num_++] = address_of(asked.svc_type_, asked.svc_id_);
      return {kAddressesReply, packed(*reply)};
    }
    case kNames: {
      const auto reply = about<CfgSvrGetConfigNameListRsp>(service);
      add_names(*reply, files_);
      return {kNamesReply, packed(*reply)};
    }
    case kHeartbeat:
      return answer_heartbeat(*unpacked<CfgSvrGetConfigUpdateListReq>(body));
    case kFile:
      return answer_file(*unpacked<CfgSvrGetConfigFileReq>(body));
  }
  // An unknown command gives an empty reply with command 0, so serve() sends nothing and waits for
  // the next request.
  return {};
}

// Like the other answer methods, this reads members that serve() has locked already, and must not
// lock mutex_ again.
StandInConfigServer::Reply StandInConfigServer::answer_info(uint16_t type) const {
  const auto reply = about<CfgSvrGetSvcInfoRsp>({{}, type, kOwnId});
  reply->game_id_ = kGame;
  reply->idc_no_ = kIdc;
  reply->world_ = kWorld;
  reply->bind_ip_ = htonl(kServicesIp);
  reply->bind_port_ = htons(kOwnId);
  reply->slave_svc_type_ = kSlaveType;
  reply->slave_svc_id_ = slave_id_;
  // The socket address holds these two in network order already, unlike the service's own address
  // above, so they are copied as they are.
  reply->slave_bind_ip_ = slave_address_.in().sin_addr.s_addr;
  reply->slave_bind_port_ = slave_address_.in().sin_port;
  add_deployments(*reply);
  add_names(*reply, files_);
  return {kInfoReply, packed(*reply)};
}

StandInConfigServer::Reply StandInConfigServer::answer_slave(uint32_t reply_command) const {
  const sockaddr_in& address = slave_address_.in();
  // The result is 1 as long as no slave has been assigned, that is, while slave_id_ is 0.
  CfgSvrGetSlaveInfoRsp reply{{},        slave_id_ == 0,          kSlaveType,
                              slave_id_, address.sin_addr.s_addr, address.sin_port};
  return {reply_command, packed(reply)};
}

StandInConfigServer::Reply StandInConfigServer::answer_heartbeat(
    const CfgSvrGetConfigUpdateListReq& request) const {
  const auto reply = about<CfgSvrGetConfigUpdateListRsp>({{}, request.svc_type_, request.svc_id_});
  const std::span held(request.cfg_md5_info_, request.cfg_num_);
  // Names the files that the client lacks or holds with another digest. If the server has a.txt
  // and b.txt, and the client holds the current a.txt, the reply names b.txt alone. A file that
  // only the client has isn't mentioned.
  for (const auto& file : files_) {
    const bool is_current = std::ranges::any_of(held, [&](const CfgSvrCfgMd5Info& info) {
      return info.cfg_name_ == file.first && has_digest(file.second, info.cfg_md5_);
    });
    if (!is_current)
      QOL_LIB::bounded_strcpy(reply->cfg_name_[reply->cfg_num_++], file.first.c_str());
  }
  return {kHeartbeatReply, packed(*reply)};
}

StandInConfigServer::Reply StandInConfigServer::answer_file(
    const CfgSvrGetConfigFileReq& request) const {
  const auto reply = std::make_unique<CfgSvrGetConfigFileRsp>();
  reply->cfg_base_info_ = request.cfg_base_info_;
  // There are three outcomes: result 1 for an unknown name, result 0 without data if the client's
  // digest is current, and otherwise the next part of the file.
  const auto file = files_.find(request.cfg_base_info_.cfg_name_);
  if (file == files_.end()) {
    reply->result_ = 1;
  } else if (const std::string& content = file->second; !has_digest(content, request.cfg_md5_)) {
    reply->cfg_len_ = static_cast<uint32_t>(content.size());
    // The digest is that of the whole file, not of the part in this reply.
    QOL_LIB::md5(content.data(), content.size(), reply->cfg_md5_);
    // recv_len_ is the offset of the part. If the buffer held 1000 bytes, a file of 2500 would go
    // out as 1000, 1000 and 500 bytes for the offsets 0, 1000 and 2000. copy() throws if the
    // offset lies behind the end, so it is limited to the size, which gives a part of 0 bytes.
    reply->data_len_ = static_cast<uint32_t>(
        content.copy(reinterpret_cast<char*>(reply->data_buf_), sizeof(reply->data_buf_),
                     std::min<size_t>(request.recv_len_, content.size())));
  }
  return {kFileReply, packed(*reply)};
}
