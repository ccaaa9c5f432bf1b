// CfgSvrSdk: the client of the configuration servers. They tell a server which service it is, where
// other services are, and which files belong into its folder cfg/. A thread keeps all this current.
// The configuration server that is asked first is called the master. It names the slave, which
// answers all further questions (see server_addresses.h).
//
// Without the options -p, -a, -y and -c, the client asks no configuration servers, but reads
// cfg/svcid.xml and cfg/cfgsdk_config.xml. With -I it first writes the server's own address into
// cfg/svcid.xml, and its id into cfg/braksvrd.xml.
//
//   if (client.init(/*is_app=*/true) == 0) client.start_task();
//   ...
//   if (client.is_config_updated()) {
//     client.export_config_update_list(&names);
//     client.clear_config_updated();                // until then, the thread asks for no changes
//   }
//   ...
//   client.stop_task();
//
// Comm_Svrd_Appliction does this for its server. Paths are relative to the working folder. Only one
// thread may start and stop the client; any thread may call the other functions. A function that
// asks a configuration server blocks its caller until the answer has come, or the time is over.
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

  // Starts the client (client_start.cpp). `is_app` is false only for the bus daemon, which also
  // keeps the addresses of its peers. Returns 0, or
  //   kNoServiceType       if neither -t nor set_service_type() has given the service's type
  //   kServiceTableFailed  without configuration servers, if cfg/svcid.xml can't be loaded
  //   kNoConfigServer      if the client could start with none of the configuration servers
  // With -y the client must be able to start with the server at that domain. If that fails, the
  // result tells why: kHostUnknown, kMasterUnreachable, kServiceInfoRefused, or the code with which
  // the link or a download failed.
  int32_t init(bool is_app);

  // Another way to start: the master only names the slave, and the slave tells the rest.
  int32_t init_by_slave_cfgsvr();

  // Brings the table of the services' addresses up to date, without waiting for the thread. With
  // configuration servers, only the bus daemon does that.
  int32_t init_svcid_config();

  // The thread (client_task.cpp) asks the slave every 30 seconds; the first time after 31 to 60.
  int32_t start_task();
  void stop_task();

  // Ends a start, and the thread's work. From then on, every wait for a configuration server ends
  // at once. A signal handler may call this.
  void interrupt() { interrupted_ = true; }

  // Makes the sleeping thread look at the clock, and whether it must end. Besides stop_task(), only
  // tests call this function: they move the clock.
  void wake_task();
  // When the thread will ask next, in uptime. Nothing while it is at work.
  std::optional<QOL_Time_Value> next_pass_time() const;

  // Which service this is.
  ServicesId get_self_svcid() const { return self()->service; }
  uint16_t get_service_type() const { return get_self_svcid().services_type_; }
  void set_service_type(uint16_t type);
  uint32_t get_game_id() const { return self()->deployment.game_id_; }
  uint32_t get_idc_no() const { return self()->deployment.idc_no_; }
  uint16_t get_world() const { return self()->deployment.world_; }
  std::vector<uint16_t> get_world_list() const;
  ServiceAddress get_self_ip_info() const { return self()->place; }
  cfgsvr::ConfigServer get_slave() const { return self()->slave; }

  // These ask the slave about another service (client_peers.cpp). Without configuration servers,
  // get_ip_info() looks into the table, and get_svc_deploy_info() returns -1.
  int32_t get_ip_info(ServicesId service, ServiceAddress* found);
  int32_t get_svc_deploy_info(ServicesId service, std::vector<CfgSvrDeployInfo>* deployments);

  // The table of the services' addresses, which lies in cfg/svcid.xml. These functions return 0 or
  // kServiceTableFailed.
  int32_t get_svcid_config(svcid_config* table);  // loads the file first
  int32_t reload_svcid_config_local();
  int32_t update_svcid_config_file(ServicesId service, const ServiceAddress& place);

  // These ask the slave for the addresses of the bus daemon's peers, one by one or many at once,
  // and store them in the table. They return 0, kServiceTableFailed, or the link's code if it
  // failed. In an application they do nothing.
  int32_t update_svcid_config(ConfigLink& link);
  int32_t update_svcid_config_batch(ConfigLink& link);

  // These download all files of the service, or one file. They return 0, kConfigFileFailed or the
  // link's code. A download of all files ends at the first failure, but passes over an archive that
  // can't be unpacked, unless the disk was full.
  int32_t get_config_file();
  int32_t get_config_file(ConfigLink& link);
  int32_t get_config_file(ConfigLink& link, const std::string& name);

  void update_config_name_list(const std::string& name);  // adds a file that is kept current
  void add_config(const std::string& name) const;         // only writes a line into the log

  // Returns the MD5 of the file's last version that was downloaded, found to be current, or refused
  // as too large: the thread doesn't fetch this version again. Returns zeros if there is none.
  cfgsvr::Digest get_config_md5(const std::string& name) const;
  void set_config_md5(const std::string& name, const cfgsvr::Digest& digest);

  // The files that the slave last named as changed, including those that could not be downloaded.
  bool is_config_updated() const { return config_updated_; }
  void export_config_update_list(std::vector<std::string>* names) const;
  void clear_config_updated() { config_updated_ = false; }

 private:
  struct Self {
    ServicesId service;
    ServiceAddress place;
    cfgsdk_config deployment;
    cfgsvr::ConfigServer slave;

    // Also notes the slave in `deployment`, for later runs. A master that takes the place of
    // the slave isn't noted, so it is written into `slave` without this function.
    void set_slave(const cfgsvr::ConfigServer& server);
    void set_deployments(std::span<const CfgSvrDeployInfo> deployments);
    bool take_noted_slave();
  };
  struct Passes;

  // A service of this type needs neither cfg/svcid.xml nor a port.
  static constexpr uint16_t kTypeWithoutTable = 7;

  // Changes a copy of the snapshot, and replaces the snapshot by it.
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
  cfgsvr::SlaveFinder finder_;  // used by the start, and then by the thread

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
