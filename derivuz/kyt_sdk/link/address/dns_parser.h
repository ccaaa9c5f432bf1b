// KytSdkDnsParser: the IPv4 addresses of a host. A look-up can block for seconds, so it
// belongs on the configuration thread.
#pragma once

#include <cstdint>
#include <set>
#include <string>
#include <utility>

namespace kyt_sdk_impl {

class KytSdkDnsParser {
 public:
  explicit KytSdkDnsParser(std::string domain) : domain_(std::move(domain)) {}

  // 0, kHostNotFound, or kNoUsableAddress when the name leads nowhere on purpose.
  int32_t get_resolved_ip_list();

  const std::set<std::string>& ip_list() const { return ip_list_; }

 private:
  const std::string domain_;
  std::set<std::string> ip_list_;
};

}  // namespace kyt_sdk_impl
