#include "commlib/comm/host_ip_cache.h"

#include "commlib/comm/result_code.h"
#include "commlib/qollib/net/sockaddr.h"
#include "commlib/qollib/os/time/clock.h"

void HostIpCache::set_host(uint32_t refresh_interval, std::string_view host_name) {
  refresh_interval_ = refresh_interval;
  if (host_name == host_name_) return;
  host_ip_.clear();
  host_name_ = host_name;
}

int32_t HostIpCache::get_ip_text(std::string* address, bool* changed) {
  *changed = false;
  const int64_t now = QOL_OS::get_uptime().seconds();
  if (host_ip_.empty() || now - last_refresh_time_ > refresh_interval_) {
    QOL_Sockaddr_In found;
    if (found.set_by_name(host_name_.c_str(), 0) == 0 && found.ip() != 0) {
      host_ip_ = found.ip_text();
    }
    last_refresh_time_ = now;
  }
  if (host_ip_.empty()) return comm::kHostUnknown;
  *changed = host_ip_ != last_ip_;
  *address = last_ip_ = host_ip_;
  return 0;
}
