// KytSdkDnsParser looks up the IPv4 addresses of a host name. That can take seconds, so the I/O
// thread doesn't do it.
#pragma once

#include <cstdint>
#include <set>
#include <string>
#include <utility>

namespace kyt_sdk_impl {

class KytSdkDnsParser {
 public:
  explicit KytSdkDnsParser(std::string domain) : domain_(std::move(domain)) {}

  // Returns 0, kHostNotFound, or kNoUsableAddress if the name has only the address 0.0.0.1, which
  // stands for a proxy that is switched off.
  int32_t get_resolved_ip_list();

  const std::set<std::string>& ip_list() const { return ip_list_; }

 private:
  const std::string domain_;
  std::set<std::string> ip_list_;
};

}  // namespace kyt_sdk_impl
