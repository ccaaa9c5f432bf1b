// IPv4 addresses inside IPv6 addresses: ::ffff:10.1.2.3.
#pragma once

#include <netinet/in.h>

namespace QOL_OS {

// Both always return 0. map_sockaddr_v4_to_v6() fills in the address alone: the family, port and
// flow of `to` stay as they are.
int map_v4_to_v6(const in_addr& from, in6_addr* to);
int map_sockaddr_v4_to_v6(const sockaddr_in& from, sockaddr_in6* to);

// Returns true for ::ffff:10.1.2.3, and for the older form ::10.1.2.3. So ::1 counts as the IPv4
// address 0.0.0.1.
bool is_v4_mapped_addr(const in6_addr& address);

// Both return 0, or -1 with kInvalid in errno if there is no IPv4 address inside.
// sockaddr_in6_to_in() fills in the address alone.
int v6_to_v4(const in6_addr& from, in_addr* to);
int sockaddr_in6_to_in(const sockaddr_in6& from, sockaddr_in* to);

}  // namespace QOL_OS
