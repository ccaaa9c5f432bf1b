// For tests of code that connects to the backend by itself, while the library isn't running.
#pragma once

#include <string>

#include "derivuz/kyt_sdk/link/address/environment.h"
#include "derivuz/kyt_sdk/link/address/proxy_addresses.h"

namespace kyt_sdk_impl {

// Makes `host`, a name or an IP address, the data proxy for the rest of the process.
inline void use_data_proxy(const std::string& host) {
  KytSdkEnvironmentControler::instance().set_customized_domain_and_network(
      {host.c_str(), "", "", ""}, kOtherNetwork);
  KytSdkProxyAddresses::instance().update_proxy_ip_info(kDataProxy);
}

}  // namespace kyt_sdk_impl
