// KytSdkEnvironmentControler: which backend the SDK works with, and the host names of
// its proxies.
//
// The environment (test or production) is the game's choice, else that of the variable
// kytsdk_env_type, else that of kyt_sdk_local_conf.xml beside the game. The host names are
// the game's, else the default ones for the network in which the game server sits; see
// network_detection.h for how that is found out.
//
// Any thread asks at any time.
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

  // What the game chose at its start; 0 leaves the choice to detect_environment_type().
  void set_environment_type(uint32_t type) { input_environment_ = type; }
  void detect_environment_type();

  // Another environment while the SDK runs.
  void switch_environment_type(uint32_t type);

  uint32_t environment_type() const { return environment_; }

  // The environment as the configuration query names it: 1 is a test environment that was
  // asked for by name.
  uint32_t config_type() const { return config_type_; }

  // The game's own host names at its start; null changes nothing. A name counts only with
  // its partner: data and business proxy go together. The network type is 0, 1, or 2 for
  // "not known".
  void save_customized_domain_if_need(const ProxyDomains* domains, uint32_t network_type);

  // Other ones while the SDK runs. A network type above 1 leaves the one in force.
  void set_customized_domain_and_network(const ProxyDomains& domains, uint32_t network_type);

  bool has_customized_domains() const { return customized_; }

  // The host name of a proxy, or an empty one.
  std::string get_proxy_domain(uint32_t proxy_type) const;
  bool is_busi_proxy_used() const;

  uint32_t network_type() const { return network_; }
  void set_network_type(NetworkType type) { network_ = type; }

  // Null for a region that has no host names of its own.
  static const RegionDomains* find_domain_by_region(int32_t region, int32_t distributor);

  // Those of games with the mobile protection product, in the public area (0) or Asia (1).
  static const ProxyDomains& vaj_domains(uint32_t area);

  static const char* get_environment_desc(uint32_t type);
  static const char* get_network_desc(uint32_t type);

  // Tells the log what was asked for and what came of it.
  void dump_kyt_sdk_access_info() const;

 private:
  using Domains = std::map<std::pair<uint32_t, uint32_t>, std::string>;  // proxy, environment

  static Domains table_of(const ProxyDomains& names);
  void customize(const ProxyDomains& names);
  void choose_environment(uint32_t environment, uint32_t config_type);
  Domains domains_in_force() const;

  std::atomic<uint32_t> input_environment_{0};
  std::atomic<uint32_t> environment_{kProductEnvironment};
  std::atomic<uint32_t> config_type_{kProductEnvironment};
  std::atomic<uint32_t> input_network_{2};
  std::atomic<uint32_t> network_{kDataCentreNetwork};

  const Domains default_domains_[2];  // by network
  std::atomic<bool> customized_{false};
  mutable std::shared_mutex mutex_;
  Domains customized_domains_;  // guarded by the mutex
};

}  // namespace kyt_sdk_impl
