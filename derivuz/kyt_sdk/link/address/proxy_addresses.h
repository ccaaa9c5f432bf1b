// KytSdkProxyAddresses holds the addresses behind the proxies' host names.
//
// The configuration thread looks the names up again and again. Each connection draws an address at
// random, so that the load spreads over the hosts.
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

  // Looks the proxy's host name up, which can take seconds. After a failure the addresses known so
  // far stay. Returns 0, -1 if the proxy has no host name, or the result of the look-up.
  int32_t update_proxy_ip_info(uint32_t proxy_type);

  // Does this for all proxies that are used.
  void update_all_proxy_ip_info();

  // Draws one of the proxy's addresses, or returns an empty text if none is known. As long as
  // another host remains, these are left out: first the hosts to `avoid`, in their order, then the
  // hosts that were silent within the last minute, beginning with the latest.
  //
  // With `in_turn`, a caller that passes the last result at the end of `avoid` gets one host after
  // the other, also silent ones. If that address isn't among the proxy's addresses, the result is
  // drawn as above.
  std::string random_select_ip(uint32_t proxy_type, const std::vector<std::string>& avoid = {},
                               bool in_turn = false) const;

  // Remembers for a minute that this host didn't answer. A host that hangs may still let
  // connections in, and players are then unheard for half a minute. A host that refuses connections
  // isn't silent: it may be back in a moment.
  void note_silence(const std::string& ip);

  // Whether the proxy's addresses belong to the host name that is in force now, and not to an
  // earlier one. Also true if the proxy has no host name now: it keeps the addresses that it had.
  bool is_current(uint32_t proxy_type) const;

 private:
  struct Resolved {
    std::string domain;
    std::vector<std::string> addresses;  // sorted
  };

  struct Silence {
    std::string ip;
    QOL_Time_Value time;  // uptime
  };

  // The caller must hold the mutex.
  std::string draw(std::vector<std::string> addresses, const std::vector<std::string>& avoid,
                   bool in_turn) const;

  mutable std::shared_mutex mutex_;        // guards all below
  std::map<uint32_t, Resolved> resolved_;  // by proxy
  std::vector<Silence> silences_;          // the last one of each host, the latest first
};

}  // namespace kyt_sdk_impl
