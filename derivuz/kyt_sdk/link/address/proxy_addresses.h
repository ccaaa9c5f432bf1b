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

  // An empty text when no address is known. One that has failed within the last minute is drawn
  // only when all have, and the one that failed first is then the first again.
  std::string random_select_ip(uint32_t proxy_type) const;
  void note_failure(const std::string& ip);

  // A host that takes nothing just now may be frozen, and still accept connections. It counts as
  // one that fails in three seconds: until then, those that have failed are tried again.
  void note_stall(const std::string& ip);

  // Whether the addresses are those of the host name in force, and not of one before. A
  // proxy without a name keeps those it had.
  bool is_current(uint32_t proxy_type) const;

 private:
  struct Host {
    std::string domain;
    std::vector<std::string> addresses;
  };

  // With the mutex
  std::string draw(const std::vector<std::string>& addresses) const;
  QOL_Time_Value failure_of(const std::string& ip, QOL_Time_Value now) const;

  mutable std::shared_mutex mutex_;                 // guards both
  std::map<uint32_t, Host> hosts_;                  // by proxy
  std::map<std::string, QOL_Time_Value> failures_;  // by address: the uptime of the last one
};

}  // namespace kyt_sdk_impl
