// StandInConfigServer: a configuration server for tests. It answers as a master and as a slave, on
// port 9000 of a loopback address of its own.
//
//   StandInConfigServer master, slave;
//   master.assign(slave);
//   for (auto* server : {&master, &slave}) server->put_file("words.txt", "...");
//   folder.set_command_line("-t 20039 -a " + master.ip());    // see run_folder.h
//   CfgSvrSdk::instance().init(true);
//
// The server tells each client that it is service 7 of its type, in game 100, data centre 9 and
// world 3, and is also deployed in world 4. It says that service N of any type listens on 10.0.0.1,
// port N, but doesn't know the id 404.
#pragma once

#include <atomic>
#include <functional>
#include <list>
#include <map>
#include <memory>
#include <mutex>
#include <string>
#include <thread>
#include <vector>

#include "commlib/comm/frame/app_frame.h"
#include "commlib/comm/protocol/cfgsvr_configs.ksb.h"
#include "commlib/comm/protocol/cfgsvr_services.ksb.h"
#include "commlib/comm/server/config_client/config_commands.h"
#include "testing/network/loopback_tcp.h"

class StandInConfigServer {
 public:
  static constexpr uint32_t kUnknownId = 404;

  using enum cfgsvr::Command;

  struct Reply {
    uint32_t command;  // 0: the server stays silent
    std::string body;
  };

  StandInConfigServer();
  ~StandInConfigServer() { kill(); }

  std::string ip() const { return ip_; }

  // From now on this server names `slave` as the slave, with service {2, id}. Before, it names
  // none.
  void assign(const StandInConfigServer& slave, uint32_t id = 17);
  void put_file(const std::string& name, const std::string& content);

  // From now on each reply to this request passes through `change`, on the server's thread.
  void spoil(cfgsvr::Command request, std::function<void(Reply&)> change);
  template <class Record>
  void spoil_record(cfgsvr::Command request, std::function<void(Record&)> change) {
    spoil(request, [change](Reply& reply) {
      const auto record = unpacked<Record>(reply.body);
      change(*record);
      reply.body = packed(*record);
    });
  }

  // How many requests have come so far, and one of them.
  size_t count(cfgsvr::Command request) const { return bodies_of(request).size(); }
  template <class Record>
  std::unique_ptr<Record> request(cfgsvr::Command request, size_t index) const {
    return unpacked<Record>(bodies_of(request).at(index));
  }

  // Closes its connections and refuses new ones.
  void kill();

 private:
  template <class Record>
  static std::unique_ptr<Record> unpacked(const std::string& body) {
    auto record = std::make_unique<Record>();
    record->unpack_from_buffer(body.data(), body.size(), nullptr);
    return record;
  }
  static std::string packed(const AppData& record);

  std::vector<std::string> bodies_of(cfgsvr::Command request) const;
  void serve(LoopbackSocket& peer);
  Reply answer(uint32_t command, const std::string& body);
  Reply answer_info(uint16_t type) const;
  Reply answer_slave(uint32_t reply_command) const;
  Reply answer_heartbeat(const CfgSvrGetConfigUpdateListReq& request) const;
  Reply answer_file(const CfgSvrGetConfigFileReq& request) const;

  LoopbackListener listener_{9000};
  const std::string ip_ = listener_.address().ip_text();
  std::atomic<bool> killed_{false};
  std::list<std::pair<LoopbackSocket, std::thread>> connections_;
  std::thread acceptor_;

  mutable std::mutex mutex_;
  QOL_Sockaddr_In slave_address_;
  uint32_t slave_id_ = 0;
  std::map<std::string, std::string> files_;
  std::map<uint32_t, std::function<void(Reply&)>> spoilers_;
  std::multimap<uint32_t, std::string> requests_;
};
