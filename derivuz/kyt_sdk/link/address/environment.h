// KytSdkEnvironmentControler knows which backend the library works with, and the host names of the
// proxies.
//
// The backend has a test and a production environment. The game may choose one. If it doesn't, the
// environment variable kytsdk_env_type decides, and without that the file kyt_sdk_local_conf.xml,
// in the working folder or where the setting local_cfg_file_path_ says. Without both, it is
// production. A kyt_sdk_local_conf.xml that overrides how the game starts decides before all of
// this.
//
// The host names are the game's own, or the default ones for the network in which the game server
// stands (network_detection.h).
//
// Any thread may call these functions at any time.
#pragma once

#include <atomic>
#include <cstdint>
#include <map>
#include <shared_mutex>
#include <string>
#include <utility>

#include "commlib/qollib/non_copyable.h"
#include "derivuz/kyt_sdk/link/address/proxy.h"

namespace kyt_sdk_impl {

enum EnvironmentType : uint32_t {
  kTestEnvironment = 101,
  kProductEnvironment = 1001,
};

class KytSdkEnvironmentControler : public QOL_NON_Copyable {
 public:
  static KytSdkEnvironmentControler& instance();

  KytSdkEnvironmentControler();

  // Takes what the game chose at its start. With 0, detect_environment_type() decides.
  void set_environment_type(uint32_t type) { input_environment_ = type; }
  void detect_environment_type();

  // Changes the environment while the library runs.
  void switch_environment_type(uint32_t type);

  uint32_t environment_type() const { return environment_; }

  // The environment type, as the question for new files names it. The service that answers knows
  // two test environments: 1 if the variable begins with TEST or the local file says 1, and 101
  // otherwise.
  uint32_t config_type() const { return config_type_; }

  // Takes the game's own host names at its start. Null changes nothing. The names of the data proxy
  // and of the business proxy count only if both are given. The network type is a NetworkType, or 2
  // if the game doesn't know it.
  void save_customized_domain_if_need(const ProxyDomains* domains, uint32_t network_type);

  // Replaces the host names while the library runs. If `network_type` is above 1, the old network
  // type stays.
  void set_customized_domain_and_network(const ProxyDomains& domains, uint32_t network_type);

  bool has_customized_domains() const { return customized_; }

  // Returns the host name of a proxy, or an empty text if it has none.
  std::string get_proxy_domain(uint32_t proxy_type) const;
  bool is_busi_proxy_used() const;

  uint32_t network_type() const { return network_; }
  void set_network_type(NetworkType type) { network_ = type; }

  // Returns null if the region has no host names of its own.
  static const RegionDomains* find_domain_by_region(int32_t region, int32_t distributor);

  // Returns the host names for games with the mobile protection product, in the public area (0) or
  // in Asia (1).
  static const ProxyDomains& vaj_domains(uint32_t area);

  static const char* get_environment_desc(uint32_t type);
  static const char* get_network_desc(uint32_t type);

  // Logs what the game asked for, and what is in force.
  void dump_kyt_sdk_access_info() const;

 private:
  using Domains = std::map<std::pair<uint32_t, uint32_t>, std::string>;  // by proxy and environment

  static Domains table_of(const ProxyDomains& names);
  void customize(const ProxyDomains& names);
  void choose_environment(uint32_t environment, uint32_t config_type);
  Domains domains_in_force() const;

  std::atomic<uint32_t> input_environment_{0};
  std::atomic<uint32_t> environment_{kProductEnvironment};
  std::atomic<uint32_t> config_type_{kProductEnvironment};
  std::atomic<uint32_t> input_network_{2};
  std::atomic<uint32_t> network_{kDataCentreNetwork};

  const Domains default_domains_[2];  // by network type
  std::atomic<bool> customized_{false};
  mutable std::shared_mutex mutex_;
  Domains customized_domains_;  // guarded by the mutex
};

}  // namespace kyt_sdk_impl
