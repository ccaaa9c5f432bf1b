// KytSdkProxyAddresses: the addresses behind the proxies' host names.
//
// The configuration thread keeps them fresh; whoever connects draws one at random, so that
// the load spreads over them.
#pragma once

#include <cstdint>
#include <map>
#include <shared_mutex>
#include <string>
#include <vector>

#include "commlib/qollib/non_copyable.h"
#include "commlib/qollib/os/time/time_value.h"

namespace kyt_sdk_impl {

class KytSdkProxyAddresses : public QOL_NON_Copyable {
 public:
  static KytSdkProxyAddresses& instance();

  // Looks the proxy's host name up, which can take seconds. After a failure the addresses
  // known so far stay. 0, -1 when the proxy has no host name, or the look-up's result.
  int32_t update_proxy_ip_info(uint32_t proxy_type);

  // The same for all proxies that are used.
  void update_all_proxy_ip_info();

  // An empty text when no address is known. The hosts to `avoid` are left out, the first of them
  // first, while others remain. So are those that have failed within the last minute, while half of
  // all remain.
  std::string random_select_ip(uint32_t proxy_type,
                               const std::vector<std::string>& avoid = {}) const;
  void note_failure(const std::string& ip);

  // Whether the addresses are those of the host name in force, and not of one before. A
  // proxy without a name keeps those it had.
  bool is_current(uint32_t proxy_type) const;

 private:
  struct Host {
    std::string domain;
    std::vector<std::string> addresses;
  };

  // Who calls these holds the mutex.
  std::string draw(const std::vector<std::string>& addresses,
                   const std::vector<std::string>& avoid) const;
  bool has_failed(const std::string& ip) const;

  mutable std::shared_mutex mutex_;                 // guards both
  std::map<uint32_t, Host> hosts_;                  // by proxy
  std::map<std::string, QOL_Time_Value> failures_;  // by address: the uptime of the last one
};

}  // namespace kyt_sdk_impl
