// The proxies are the backend's servers to which the library connects.
#pragma once

#include <cstdint>

namespace kyt_sdk_impl {

enum ProxyType : uint32_t {
  kDataProxy = 20039,  // for most messages

  // For texts, pictures, players' profiles, safe mode and sensitive operations. If a deployment has
  // no such proxy, these messages are lost, and the library judges texts alone.
  kBusiProxy = 20040,
};

// Returns 0 if this is no proxy.
constexpr uint16_t get_proxy_port(uint32_t proxy_type) {
  return proxy_type == kDataProxy || proxy_type == kBusiProxy ? 9000 : 0;
}

// Returns the service id that stands for the proxy itself in the light heads of its frames.
constexpr uint32_t get_light_recv_svc_id(uint32_t proxy_type) {
  return proxy_type == kDataProxy ? 6694 : proxy_type == kBusiProxy ? 6695 : 0;
}

// The host names of the proxies. Null means that no name is given, and an empty text that there is
// no such proxy.
struct ProxyDomains {
  const char* data_proxy_domain_;
  const char* busi_proxy_domain_;
  const char* exp_data_proxy_domain_;  // in the test environment
  const char* exp_busi_proxy_domain_;  // in the test environment
};

// Where a game server stands.
enum NetworkType : uint32_t {
  kDataCentreNetwork = 0,
  kOtherNetwork = 1,
};

struct RegionDomains {
  ProxyDomains domains;
  NetworkType network_type;
};

}  // namespace kyt_sdk_impl
