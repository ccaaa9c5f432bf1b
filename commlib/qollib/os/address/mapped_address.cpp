/*
 * Converts by copying bytes: a prefix of 12, then the 4 of the IPv4 address. Both kinds are in
 * network byte order, so nothing is swapped.
 */
#include "commlib/qollib/os/address/mapped_address.h"

#include <cstring>

#include "commlib/qollib/os/error_number.h"

namespace QOL_OS {
namespace {

constexpr size_t kPrefix = 12;  // the bytes before the IPv4 address
constexpr uint8_t kMapped[kPrefix] = {0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0xff, 0xff};
constexpr uint8_t kCompatible[kPrefix] = {};

}  // namespace

int map_v4_to_v6(const in_addr& from, in6_addr* to) {
  memcpy(to->s6_addr, kMapped, kPrefix);
  memcpy(to->s6_addr + kPrefix, &from, sizeof(from));
  return 0;
}

int map_sockaddr_v4_to_v6(const sockaddr_in& from, sockaddr_in6* to) {
  return map_v4_to_v6(from.sin_addr, &to->sin6_addr);
}

// The address :: has the second prefix too, and converts to 0.0.0.0.
bool is_v4_mapped_addr(const in6_addr& address) {
  return memcmp(address.s6_addr, kMapped, kPrefix) == 0 ||
         memcmp(address.s6_addr, kCompatible, kPrefix) == 0;
}

int v6_to_v4(const in6_addr& from, in_addr* to) {
  // On failure the target stays as it was.
  if (!is_v4_mapped_addr(from)) return posix_result(kInvalid);
  memcpy(to, from.s6_addr + kPrefix, sizeof(*to));
  return 0;
}

int sockaddr_in6_to_in(const sockaddr_in6& from, sockaddr_in* to) {
  return v6_to_v4(from.sin6_addr, &to->sin_addr);
}

}  // namespace QOL_OS
