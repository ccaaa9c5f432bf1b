// HostIpCache: the IPv4 address of a host, looked up again only now and then.
//
//   cache.set_host(300, "db.example.com");
//   if (cache.get_ip_text(&address, &changed) == 0) connect(address);
//
// An object belongs to one thread.
#pragma once

#include <cstdint>
#include <string>
#include <string_view>

class HostIpCache {
 public:
  // Each address is looked up again after `refresh_interval` seconds. A call with the same host
  // keeps the address.
  void set_host(uint32_t refresh_interval, std::string_view host_name);

  // Returns 0, or kHostUnknown if no address is known: then every call looks the host up. When a
  // later look-up fails, the known address stays. `*changed` tells whether the address is another
  // one than that of the last call.
  int32_t get_ip_text(std::string* address, bool* changed);

 private:
  std::string host_name_;
  uint32_t refresh_interval_ = 0;
  int64_t last_refresh_time_ = 0;  // seconds of uptime
  std::string host_ip_;
  std::string last_ip_;  // the last address that get_ip_text() returned
};
