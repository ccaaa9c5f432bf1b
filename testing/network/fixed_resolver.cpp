/*
 * Answers look-ups from a map of names, and leaves the rest to the system's functions in their
 * numeric mode, so that neither direction asks a name server. The constructor registers a new
 * NamesOfATest with QOL_OS, and the destructor sets the resolver back to null. The registered
 * objects stay in a list, where later additions don't move them.
 */
#include "testing/network/fixed_resolver.h"

#include <algorithm>
#include <cstdio>
#include <list>
#include <utility>

#include "commlib/qollib/os/address/resolver.h"

namespace {

struct NamesOfATest : QOL_OS::Resolver {
  NamesOfATest(FixedResolver::Names names, std::function<void()> before_look_up)
      : names(std::move(names)), before_look_up(std::move(before_look_up)) {}

  int getaddrinfo(const char* host, const char* service, const addrinfo* hints,
                  addrinfo** found) override {
    if (before_look_up) before_look_up();
    addrinfo numeric = hints ? *hints : addrinfo{};
    numeric.ai_flags |= AI_NUMERICHOST;
    const auto entry = names.find(host);
    const auto addresses = entry == names.end() ? std::vector<std::string>{host} : entry->second;

    // getaddrinfo() makes a list for each address. The next list is appended to the end of the last
    // one.
    int error = EAI_NONAME;
    addrinfo** end = found;
    *end = nullptr;
    for (const std::string& address : addresses) {
      // An address that can't be parsed is skipped. One good address is enough for the result 0.
      if (::getaddrinfo(address.c_str(), service, &numeric, end) != 0) continue;
      error = 0;
      while (*end) end = &(*end)->ai_next;
    }
    return error;
  }

  int getnameinfo(const sockaddr* address, socklen_t length, char* host, socklen_t host_size,
                  char* service, socklen_t service_size, int flags) override {
    char number[NI_MAXHOST];
    // The map holds addresses as text, so the number is needed even if the caller insists on a
    // name. The loop below supplies that name.
    const int error = ::getnameinfo(address, length, number, sizeof(number), service, service_size,
                                    (flags & ~NI_NAMEREQD) | NI_NUMERICHOST);
    if (error != 0) return error;
    // If several names share the address, the first in the map's order wins.
    for (const auto& [name, addresses] : names) {
      if (std::ranges::find(addresses, number) == addresses.end()) continue;
      // The final zero needs room, too: "proxy.test" has 10 characters and takes a host_size of at
      // least 11.
      if (name.size() >= host_size) return EAI_OVERFLOW;
      snprintf(host, host_size, "%s", name.c_str());
      return 0;
    }
    return EAI_NONAME;
  }

  const FixedResolver::Names names;
  const std::function<void()> before_look_up;
};

}  // namespace

FixedResolver::FixedResolver(Names names, std::function<void()> before_look_up) {
  // Never destroyed: a look-up whose caller has given up still goes on.
  static auto& names_of_all_tests = *new std::list<NamesOfATest>;
  QOL_OS::set_resolver(
      &names_of_all_tests.emplace_back(std::move(names), std::move(before_look_up)));
}

FixedResolver::~FixedResolver() { QOL_OS::set_resolver(nullptr); }
