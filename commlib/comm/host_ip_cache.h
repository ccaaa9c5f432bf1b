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
  // The address is good for `refresh_interval` seconds. Naming the same host again keeps it.
  void set_host(uint32_t refresh_interval, std::string_view host_name);

  // When a look-up fails, the address known so far stays; while none is known, every call looks.
  // `*changed` tells whether it is another one than the last time. 0, or kHostUnknown.
  int32_t get_ip_text(std::string* address, bool* changed);

 private:
  std::string host_name_;
  uint32_t refresh_interval_ = 0;
  int64_t last_refresh_time_ = 0;  // seconds of uptime
  std::string host_ip_;
  std::string last_ip_;  // that was handed out
};
