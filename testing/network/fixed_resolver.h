// FixedResolver: as long as it exists, host names have the addresses that the test gives them, and
// no name server is asked. Numeric addresses resolve as usual, and other names are unknown. Only
// one can exist at a time.
//
//   FixedResolver names({{"proxy.test", {"127.0.0.5", "127.0.0.6"}}});
#pragma once

#include <map>
#include <string>
#include <vector>

#include "commlib/qollib/os/address/resolver.h"

class FixedResolver : public QOL_OS::Resolver {
 public:
  using Names = std::map<std::string, std::vector<std::string>>;

  explicit FixedResolver(Names names);
  ~FixedResolver() override;

  int getaddrinfo(const char* host, const char* service, const addrinfo* hints,
                  addrinfo** found) override;
  int getnameinfo(const sockaddr* address, socklen_t length, char* host, socklen_t host_size,
                  char* service, socklen_t service_size, int flags) override;

 private:
  const Names names_;
};
