#include "testing/network/fixed_resolver.h"

#include <algorithm>
#include <cstdio>

FixedResolver::FixedResolver(Names names) : names_(std::move(names)) { QOL_OS::set_resolver(this); }

FixedResolver::~FixedResolver() { QOL_OS::set_resolver(nullptr); }

int FixedResolver::getaddrinfo(const char* host, const char* service, const addrinfo* hints,
                               addrinfo** found) {
  addrinfo numeric = hints ? *hints : addrinfo{};
  numeric.ai_flags |= AI_NUMERICHOST;
  const auto entry = names_.find(host);
  const auto addresses = entry == names_.end() ? std::vector<std::string>{host} : entry->second;

  // getaddrinfo() makes a list for each address. The next list is appended to the end of the last
  // one.
  int error = EAI_NONAME;
  addrinfo** end = found;
  *end = nullptr;
  for (const std::string& address : addresses) {
    if (::getaddrinfo(address.c_str(), service, &numeric, end) != 0) continue;
    error = 0;
    while (*end) end = &(*end)->ai_next;
  }
  return error;
}

int FixedResolver::getnameinfo(const sockaddr* address, socklen_t length, char* host,
                               socklen_t host_size, char* service, socklen_t service_size,
                               int flags) {
  char number[NI_MAXHOST];
  const int error = ::getnameinfo(address, length, number, sizeof(number), service, service_size,
                                  (flags & ~NI_NAMEREQD) | NI_NUMERICHOST);
  if (error != 0) return error;
  for (const auto& [name, addresses] : names_) {
    if (std::ranges::find(addresses, number) == addresses.end()) continue;
    if (name.size() >= host_size) return EAI_OVERFLOW;
    snprintf(host, host_size, "%s", name.c_str());
    return 0;
  }
  return EAI_NONAME;
}
