// The proxies: the backend's servers that the SDK connects to.
#pragma once

#include <cstdint>

namespace kyt_sdk_impl {

enum ProxyType : uint32_t {
  kDataProxy = 20039,
  kBusiProxy = 20040,  // optional: some deployments have none
};

// 0 for anything that is no proxy.
constexpr uint16_t get_proxy_port(uint32_t proxy_type) {
  return proxy_type == kDataProxy || proxy_type == kBusiProxy ? 9000 : 0;
}

// The proxy's own service in the heads of the frames that go to it.
constexpr uint32_t get_light_recv_svc_id(uint32_t proxy_type) {
  return proxy_type == kDataProxy ? 6694 : proxy_type == kBusiProxy ? 6695 : 0;
}

// Their host names. Null means that there is no such name; an empty one never resolves.
struct ProxyDomains {
  const char* data_proxy_domain_;
  const char* busi_proxy_domain_;
  const char* exp_data_proxy_domain_;  // those of the test environment
  const char* exp_busi_proxy_domain_;
};

// Where a game server sits.
enum NetworkType : uint32_t {
  kDataCentreNetwork = 0,
  kOtherNetwork = 1,
};

struct RegionDomains {
  ProxyDomains domains;
  NetworkType network_type;
};

}  // namespace kyt_sdk_impl
