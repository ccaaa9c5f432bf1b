/*
 * Turns the Resolver's answers into host entries. Both look-ups store the name and the raw address
 * bytes in the thread's one Answer, and then finish() points the entry at them. A look-up that
 * fails returns before it changes the Answer.
 */
#include "commlib/qollib/os/address/host_entry.h"

#include <cstring>
#include <string>
#include <vector>

#include "commlib/qollib/os/address/resolver.h"

namespace QOL_OS {
namespace {

// A thread's entry, and what it points at.
struct Answer {
  std::string name;
  std::vector<std::string> addresses;  // their bytes
  // Points into the strings of addresses, with a null at the end.
  std::vector<char*> address_list;
  // Serves as an alias list that consists of its closing null alone.
  char* no_aliases = nullptr;
  hostent entry{};

  // Must run after the last change to name and addresses: a change may move their bytes, and the
  // entry would point at the old place.
  const hostent* finish(int family) {
    address_list.clear();
    for (std::string& address : addresses) address_list.push_back(address.data());
    address_list.push_back(nullptr);
    const int length = family == AF_INET ? sizeof(in_addr) : sizeof(in6_addr);
    entry = {name.data(), &no_aliases, family, length, address_list.data()};
    return &entry;
  }
};

thread_local Answer answer;

}  // namespace

const hostent* gethostbyname(const char* host, int family) {
  addrinfo hints{};
  hints.ai_family = family;
  hints.ai_socktype = SOCK_DGRAM;
  addrinfo* found = nullptr;
  if (QOL_OS::getaddrinfo(host, nullptr, &hints, &found) != 0) return nullptr;

  answer.name = host;
  answer.addresses.clear();
  for (const addrinfo* each = found; each; each = each->ai_next) {
    const auto* const v4 = reinterpret_cast<const sockaddr_in*>(each->ai_addr);
    const auto* const v6 = reinterpret_cast<const sockaddr_in6*>(each->ai_addr);
    answer.addresses.emplace_back(
        family == AF_INET ? std::string(reinterpret_cast<const char*>(&v4->sin_addr), 4)
                          : std::string(reinterpret_cast<const char*>(&v6->sin6_addr), 16));
  }
  QOL_OS::freeaddrinfo(found);
  return answer.finish(family);
}

const hostent* gethostbyaddr(const void* address, socklen_t length, int family) {
  sockaddr_in v4{};
  sockaddr_in6 v6{};
  char name[NI_MAXHOST];
  // Stays if family and length don't fit together, and then the answer is null.
  int error = EAI_FAMILY;
  if (family == AF_INET && length == sizeof(v4.sin_addr)) {
    v4.sin_family = AF_INET;
    memcpy(&v4.sin_addr, address, length);
    error = getnameinfo_in(v4, name, sizeof(name));
  } else if (family == AF_INET6 && length == sizeof(v6.sin6_addr)) {
    v6.sin6_family = AF_INET6;
    memcpy(&v6.sin6_addr, address, length);
    error = getnameinfo_in6(v6, name, sizeof(name));
  }
  if (error != 0) return nullptr;
  answer.name = name;
  // The new string is built before the old list goes, so the address may even point into this
  // thread's former entry.
  answer.addresses = {std::string(static_cast<const char*>(address), length)};
  return answer.finish(family);
}

}  // namespace QOL_OS
