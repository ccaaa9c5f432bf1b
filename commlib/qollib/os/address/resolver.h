// Host names to addresses, and back.
//
//   sockaddr_in address;
//   int count = 1;
//   if (QOL_OS::getaddrinfo_to_sockaddr_in("example.com", 9000, &count, &address) == 0) ...
//
// All look-ups of this folder go through one Resolver. Tests install their own
// (testing/network/fixed_resolver.h), and need no name server.
#pragma once

#include <netdb.h>
#include <netinet/in.h>

#include <cstddef>
#include <cstdint>

namespace QOL_OS {

struct Resolver {
  virtual ~Resolver() = default;
  // `found` must come from the system's getaddrinfo(): the system frees it.
  virtual int getaddrinfo(const char* host, const char* service, const addrinfo* hints,
                          addrinfo** found) = 0;
  virtual int getnameinfo(const sockaddr* address, socklen_t length, char* host,
                          socklen_t host_size, char* service, socklen_t service_size,
                          int flags) = 0;
};

// Installs a resolver. Null brings the system's back.
void set_resolver(Resolver* resolver);

// As the system's functions of these names. An interruption doesn't end them.
int getaddrinfo(const char* host, const char* service, const addrinfo* hints, addrinfo** found);
void freeaddrinfo(addrinfo* found);
int getnameinfo(const sockaddr* address, socklen_t length, char* host, socklen_t host_size,
                char* service, socklen_t service_size, int flags);

// Fill `addresses` with at most *count addresses of the host, each with the port, and store their
// number in *count. Return 0, or the resolver's error. An interruption of the thread ends them
// (interruption.h).
int getaddrinfo_to_sockaddr_in(const char* host, uint16_t port, int* count, sockaddr_in* addresses);
int getaddrinfo_to_sockaddr_in6(const char* host, uint16_t port, int* count,
                                sockaddr_in6* addresses);

// Like the two functions above, but every failure is -1.
int gethostbyname_to_sockaddr_in(const char* host, uint16_t port, int* count,
                                 sockaddr_in* addresses);
int gethostbyname_to_sockaddr_in6(const char* host, uint16_t port, int* count,
                                  sockaddr_in6* addresses);

// Find the name of the host at an address. Return 0, or the resolver's error.
int getnameinfo_in(const sockaddr_in& address, char* name, size_t size);
int getnameinfo_in6(const sockaddr_in6& address, char* name, size_t size);

// Like the two functions above, but every failure is -1, and a name that is too long is cut short.
int gethostbyaddr_in(const sockaddr_in& address, char* name, size_t size);
int gethostbyaddr_in6(const sockaddr_in6& address, char* name, size_t size);

}  // namespace QOL_OS
