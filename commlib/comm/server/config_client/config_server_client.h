// CfgSvrSdk: the client of the configuration servers. From them a server learns who it is, where
// its peers are and which files belong into its cfg/; a thread keeps all that current. Without
// one in the command line, the client only reads cfg/svcid.xml and cfg/cfgsdk_config.xml.
//
//   if (client.init(/*is_app=*/true) == 0) client.start_task();
//   ...
//   if (client.is_config_updated()) {
//     client.export_config_update_list(&names);
//     client.clear_config_updated();                // until then the thread asks for no more
//   }
//   ...
//   client.stop_task();
//
// The application does this for its server. Paths are relative to the working folder. One thread
// starts and stops; any may ask. What is asked of a server blocks the caller meanwhile.
#pragma once

#include <atomic>
#include <condition_variable>
#include <cstdint>
#include <map>
#include <mutex>
#include <optional>
#include <set>
#include <string>
#include <vector>

#include "commlib/comm/protocol/cfgsdk_config.ksb.h"
#include "commlib/comm/server/config_client/config_download.h"
#include "commlib/comm/server/config_client/server_addresses.h"
#include "commlib/comm/server/config_client/service_table.h"
#include "commlib/qollib/thread/snapshot.h"
#include "commlib/qollib/thread/thread_task.h"

class CfgSvrSdk : public Qol_Thread_Task {
 public:
  using ConfigLink = cfgsvr::ConfigLink;
  using ServiceAddress = cfgsvr::ServiceAddress;

  static CfgSvrSdk& instance();
  static void clean_instance();

  CfgSvrSdk();
  ~CfgSvrSdk() override { stop_task(); }

  // The start (client_start.cpp). The bus daemon is no app: it also keeps its peers' addresses.
  // 0, kNoServiceType, kNoConfigServer when no server would do, or kServiceTableFailed without the
  // local table.
  int32_t init(bool is_app);
  int32_t init_by_slave_cfgsvr();  // another way: the master only names the slave
  int32_t init_svcid_config();     // the peers' addresses, now

  // The thread (client_task.cpp): a pass every 30 seconds, the first after 31 to 60.
  int32_t start_task();
  void interrupt() { interrupted_ = true; }  // for good, a start too; a signal handler may call it
  void stop_task();
  void wake_task();                                      // has it look at the clock now
  std::optional<QOL_Time_Value> next_pass_time() const;  // uptime; nothing unless it sleeps

  // Who this service is.
  ServicesId get_self_svcid() const { return self()->service; }
  uint16_t get_service_type() const { return get_self_svcid().services_type_; }
  void set_service_type(uint16_t type);
  uint32_t get_game_id() const { return self()->deployment.game_id_; }
  uint32_t get_idc_no() const { return self()->deployment.idc_no_; }
  uint16_t get_world() const { return self()->deployment.world_; }
  std::vector<uint16_t> get_world_list() const;
  ServiceAddress get_self_ip_info() const { return self()->place; }
  cfgsvr::ConfigServer get_slave() const { return self()->slave; }

  // Other services (client_peers.cpp). The slave is asked; without one the table answers the
  // first question, and the second gives -1.
  int32_t get_ip_info(ServicesId service, ServiceAddress* found);
  int32_t get_svc_deploy_info(ServicesId service, std::vector<CfgSvrDeployInfo>* deployments);

  // Their table. These give 0 or kServiceTableFailed.
  int32_t get_svcid_config(svcid_config* table);  // as the file has it now
  int32_t reload_svcid_config_local();
  int32_t update_svcid_config_file(ServicesId service, const ServiceAddress& place);

  // The bus daemon's peers, one by one or many at once. Also the codes of a lost link.
  int32_t update_svcid_config(ConfigLink& link);
  int32_t update_svcid_config_batch(ConfigLink& link);

  // Files. Downloads give 0, kConfigFileFailed or the link's code. A download of all files ends at
  // the first failure, but passes over an archive that can't be unpacked, unless the disk was full.
  int32_t get_config_file();
  int32_t get_config_file(ConfigLink& link);
  int32_t get_config_file(ConfigLink& link, const std::string& name);
  void update_config_name_list(const std::string& name);         // one more that is kept current
  void add_config(const std::string& name) const;                // only a line in the log
  cfgsvr::Digest get_config_md5(const std::string& name) const;  // as last confirmed, else zeros
  void set_config_md5(const std::string& name, const cfgsvr::Digest& digest);

  // What the last heartbeat named as changed, also files that could not be fetched.
  bool is_config_updated() const { return config_updated_; }
  void export_config_update_list(std::vector<std::string>* names) const;
  void clear_config_updated() { config_updated_ = false; }

 private:
  struct Self {
    ServicesId service;
    ServiceAddress place;
    cfgsdk_config deployment;
    cfgsvr::ConfigServer slave;

    void set_slave(const cfgsvr::ConfigServer& server);
    void set_deployments(std::span<const CfgSvrDeployInfo> deployments);
    bool take_noted_slave();
  };
  struct Passes;

  // A service of this type does without cfg/svcid.xml and without a port.
  static constexpr uint16_t kTypeWithoutTable = 7;

  // Readers see a snapshot before the change or after it.
  template <class T, class Change>
  void change(QOL_LIB::Snapshot<T>& snapshot, Change apply) {
    const std::lock_guard guard(change_mutex_);
    const auto next = std::make_shared<T>(*snapshot.current());
    apply(*next);
    snapshot.replace(next);
  }

  std::shared_ptr<const Self> self() const { return self_.current(); }
  cfgsvr::InstanceKey instance_key() const;
  int32_t link_to_slave(const char* caller, ConfigLink& link) const;
  cfgsvr::Download download(ConfigLink& link, const std::string& name);
  int32_t get_svc_id(ConfigLink& link);
  int32_t load_self_deploy_info(ConfigLink& link);
  int32_t save_deployment() const;

  int32_t take_service_type();
  int32_t init_local();
  int32_t init_by_cfgsvr();
  int32_t init_by_cfgsvr(const std::string& master_ip);
  int32_t fetch_from_slave(ConfigLink& link);
  int32_t get_svc_info(ConfigLink& master, CfgSvrGetSvcInfoRsp* info);
  bool take_slave_from(const CfgSvrGetSvcInfoRsp& info, const cfgsvr::ConfigServer& master);
  int32_t get_config_name_list(ConfigLink& link);
  int32_t update_self_svcid_config();
  int32_t update_self_ip_info();

  int32_t load_table();
  int32_t store_addresses(const char* caller,
                          const std::vector<std::pair<ServicesId, ServiceAddress>>& addresses);

  int32_t svc() override;
  void connect_at_start(Passes& passes);
  bool sleep_before_pass(int32_t seconds);
  void run_pass(Passes& passes);
  void choose_slave(Passes& passes);
  bool reconnect(Passes& passes);
  int32_t update_config_file(ConfigLink& link);
  int32_t update_svc_deploy_info(ConfigLink& link);

  bool is_app_ = true;
  cfgsvr::SlaveFinder finder_;  // the start's, then the thread's

  std::mutex change_mutex_;
  QOL_LIB::Snapshot<Self> self_;
  QOL_LIB::Snapshot<cfgsvr::ServiceTable> table_;

  mutable std::mutex names_mutex_;  // never held while a server is asked
  std::set<std::string> names_;
  std::map<std::string, cfgsvr::KnownFile> known_files_;
  std::vector<std::string> update_list_;
  std::atomic<bool> config_updated_{false};

  std::atomic<bool> interrupted_{false};
  mutable std::mutex sleep_mutex_;
  std::condition_variable wakes_;
  QOL_Time_Value next_pass_time_;
};
