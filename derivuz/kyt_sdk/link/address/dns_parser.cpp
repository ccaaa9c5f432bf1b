#include "derivuz/kyt_sdk/link/address/dns_parser.h"

#include <iterator>

#include "commlib/qollib/net/sockaddr.h"
#include "commlib/qollib/os/address/resolver.h"
#include "derivuz/kyt_sdk/base/log/log.h"
#include "derivuz/kyt_sdk/base/result_code.h"

namespace kyt_sdk_impl {

int32_t KytSdkDnsParser::get_resolved_ip_list() {
  constexpr char kNowhere[] = "0.0.0.1";  // 0.0.0.10 and the like lead nowhere, either
  ip_list_.clear();
  sockaddr_in addresses[64];
  int count = std::size(addresses);
  const int error = QOL_OS::getaddrinfo_to_sockaddr_in(domain_.c_str(), 0, &count, addresses);
  if (error != 0) {
    SDK_LOG(kLogError, "fail to get host by name %s, error: %d|%s", domain_.c_str(), error,
            gai_strerror(error));
    return kHostNotFound;
  }
  for (int i = 0; i < count; ++i) {
    const std::string ip = QOL_Sockaddr_In(addresses[i]).ip_text();
    if (ip.starts_with(kNowhere)) continue;
    SDK_LOG(kLogDebug, "resolved an ip %s for domain %s", ip.c_str(), domain_.c_str());
    ip_list_.insert(ip);
  }
  return ip_list_.empty() ? kNoUsableAddress : 0;
}

}  // namespace kyt_sdk_impl
