// The host names of the proxies.
#pragma once

#include <cstdint>

namespace kyt_sdk_impl {

// Null means that there is no such name; an empty one is a name that never resolves.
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
