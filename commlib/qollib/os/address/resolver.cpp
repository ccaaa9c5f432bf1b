/*
 * Sends look-ups to the installed Resolver, or to the system's if none is set, and turns the
 * answers into socket addresses or names. find_addresses() and find_name() do the work for both
 * families, and the public functions choose the family and the form of the error. On an
 * interruptible thread, a host that is not a numeric address goes through look_up_interruptibly(),
 * whose helper thread comes back to getaddrinfo() here.
 */
#include "commlib/qollib/os/address/resolver.h"

#include <arpa/inet.h>

#include <atomic>
#include <cstdio>
#include <cstring>

#include "commlib/qollib/os/address/interruptible_look_up.h"
#include "commlib/qollib/os/error_number.h"
#include "commlib/qollib/os/thread/interruption.h"

namespace QOL_OS {
namespace {

// The leading :: reaches the C library. Without it, each method would call itself.
struct SystemResolver : Resolver {
  int getaddrinfo(const char* host, const char* service, const addrinfo* hints,
                  addrinfo** found) override {
    return ::getaddrinfo(host, service, hints, found);
  }
  int getnameinfo(const sockaddr* address, socklen_t length, char* host, socklen_t host_size,
                  char* service, socklen_t service_size, int flags) override {
    return ::getnameinfo(address, length, host, host_size, service, service_size, flags);
  }
};

// Not owned. A resolver must live until the last look-up that uses it has ended, and that includes
// one that an interrupted caller has left behind. The release and acquire make sure that a thread
// which sees the pointer also sees the finished object.
std::atomic<Resolver*> installed{nullptr};

Resolver& resolver() {
  static auto* const system = new SystemResolver;  // never deleted: threads may outlast main()
  Resolver* set = installed.load(std::memory_order_acquire);
  return set ? *set : *system;
}

bool needs_name_server(const char* host, int family) {
  // Large enough for the result of either family.
  in6_addr address;
  return host && ::inet_pton(family, host, &address) != 1;
}

void set_port(sockaddr_in* address, uint16_t port) { address->sin_port = htons(port); }
void set_port(sockaddr_in6* address, uint16_t port) { address->sin6_port = htons(port); }

// The family must fit the Address type, because sizeof(Address) bytes are copied from each result.
// On entry *count is the room in the array, on success the number stored. If the look-up returns
// an error, both stay as they were.
template <typename Address>
int find_addresses(int family, const char* host, uint16_t port, int* count, Address* addresses) {
  addrinfo hints{};
  hints.ai_family = family;
  hints.ai_socktype = SOCK_DGRAM;  // without it, each address comes several times
  addrinfo* found = nullptr;
  const int error = is_interruptible() && needs_name_server(host, family)
                        ? look_up_interruptibly(host, hints, &found)
                        : QOL_OS::getaddrinfo(host, nullptr, &hints, &found);
  if (error != 0) return error;

  // With two addresses found, room for 1 stores the first and sets *count to 1. Room for 0 stores
  // nothing, and is still a success.
  const int room = *count;
  *count = 0;
  for (const addrinfo* each = found; each && *count < room; each = each->ai_next) {
    Address& address = addresses[(*count)++];
    memcpy(&address, each->ai_addr, sizeof(address));
    set_port(&address, port);
  }
  // Judged by the list and not by *count, which is also 0 when there was no room. It is noted
  // before the list is freed.
  const bool empty = !found;
  QOL_OS::freeaddrinfo(found);
  return posix_result(empty ? kInvalid : 0);
}

// NI_NAMEREQD makes an address without a name an error. Otherwise its digits would come back as
// the name.
template <typename Address>
int find_name(const Address& address, char* name, size_t size) {
  return QOL_OS::getnameinfo(reinterpret_cast<const sockaddr*>(&address), sizeof(address), name,
                             static_cast<socklen_t>(size), nullptr, 0, NI_NAMEREQD);
}

// The look-up fails if its buffer is too short, so the whole name goes into a large one first. A
// size of 6 then turns proxy.test into proxy and the closing null.
template <typename Address>
int find_name_cut_short(const Address& address, char* name, size_t size) {
  char whole_name[NI_MAXHOST];
  // A size of 0 has no room even for the closing null.
  if (size == 0 || find_name(address, whole_name, sizeof(whole_name)) != 0) return -1;
  snprintf(name, size, "%s", whole_name);
  return 0;
}

}  // namespace

void set_resolver(Resolver* resolver) { installed.store(resolver, std::memory_order_release); }

int getaddrinfo(const char* host, const char* service, const addrinfo* hints, addrinfo** found) {
  return resolver().getaddrinfo(host, service, hints, found);
}

void freeaddrinfo(addrinfo* found) {
  // POSIX doesn't promise that null is accepted, and LookUp passes null once its answer is taken.
  if (found) ::freeaddrinfo(found);
}

int getnameinfo(const sockaddr* address, socklen_t length, char* host, socklen_t host_size,
                char* service, socklen_t service_size, int flags) {
  return resolver().getnameinfo(address, length, host, host_size, service, service_size, flags);
}

int getaddrinfo_to_sockaddr_in(const char* host, uint16_t port, int* count,
                               sockaddr_in* addresses) {
  return find_addresses(AF_INET, host, port, count, addresses);
}

int getaddrinfo_to_sockaddr_in6(const char* host, uint16_t port, int* count,
                                sockaddr_in6* addresses) {
  return find_addresses(AF_INET6, host, port, count, addresses);
}

int gethostbyname_to_sockaddr_in(const char* host, uint16_t port, int* count,
                                 sockaddr_in* addresses) {
  return find_addresses(AF_INET, host, port, count, addresses) == 0 ? 0 : -1;
}

int gethostbyname_to_sockaddr_in6(const char* host, uint16_t port, int* count,
                                  sockaddr_in6* addresses) {
  return find_addresses(AF_INET6, host, port, count, addresses) == 0 ? 0 : -1;
}

int getnameinfo_in(const sockaddr_in& address, char* name, size_t size) {
  return find_name(address, name, size);
}

int getnameinfo_in6(const sockaddr_in6& address, char* name, size_t size) {
  return find_name(address, name, size);
}

int gethostbyaddr_in(const sockaddr_in& address, char* name, size_t size) {
  return find_name_cut_short(address, name, size);
}

int gethostbyaddr_in6(const sockaddr_in6& address, char* name, size_t size) {
  return find_name_cut_short(address, name, size);
}

}  // namespace QOL_OS
