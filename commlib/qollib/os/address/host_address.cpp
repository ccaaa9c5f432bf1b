/*
 * Lists the IPv4 addresses of the interfaces and picks the one to tell others. get_local_ip()
 * hands the system's list to choose_local_ip(), which asks the system nothing and so works on
 * made-up lists too. Addresses are compared as numbers in host byte order.
 */
#include "commlib/qollib/os/address/host_address.h"

#include <arpa/inet.h>
#include <ifaddrs.h>

#include <algorithm>
#include <memory>

#include "commlib/qollib/os/address/address_text.h"

namespace QOL_OS {
namespace {

// The first part goes into the highest byte, so numbers sort as addresses do: ip(9, 0, 0, 0) is
// 0x09000000.
constexpr uint32_t ip(uint32_t a, uint32_t b, uint32_t c, uint32_t d) {
  return a << 24 | b << 16 | c << 8 | d;
}

constexpr struct {
  // Both ends belong to the range.
  uint32_t first, last;
} kInternalRanges[] = {
    {ip(0, 0, 0, 0), ip(0, 0, 0, 0)},
    {ip(9, 0, 0, 0), ip(11, 255, 255, 255)},
    {ip(21, 0, 0, 0), ip(22, 255, 255, 255)},
    {ip(26, 0, 0, 0), ip(26, 255, 255, 255)},
    {ip(28, 0, 0, 0), ip(30, 255, 255, 255)},
    {ip(100, 64, 0, 0), ip(100, 127, 255, 255)},
    {ip(127, 0, 0, 1), ip(127, 0, 0, 1)},
    {ip(172, 16, 0, 0), ip(172, 32, 255, 255)},
    {ip(192, 168, 0, 0), ip(192, 168, 255, 255)},
};

bool is_loopback(const sockaddr_in& address) {
  return ntohl(address.sin_addr.s_addr) >> 24 == IN_LOOPBACKNET;
}

}  // namespace

int get_ipv4_addresses(std::vector<sockaddr_in>* addresses) {
  ifaddrs* interfaces = nullptr;
  if (getifaddrs(&interfaces) != 0) return -2;
  // Frees the list on return, even if push_back() throws.
  const std::unique_ptr<ifaddrs, void (*)(ifaddrs*)> owner(interfaces, freeifaddrs);
  for (const ifaddrs* each = interfaces; each; each = each->ifa_next) {
    // An interface without an address has a null ifa_addr.
    if (each->ifa_addr && each->ifa_addr->sa_family == AF_INET) {
      addresses->push_back(*reinterpret_cast<const sockaddr_in*>(each->ifa_addr));
    }
  }
  return 0;
}

bool is_internal_ip(const sockaddr_in& address) {
  const uint32_t number = ntohl(address.sin_addr.s_addr);
  return std::ranges::any_of(kInternalRanges, [&](const auto& range) {
    return range.first <= number && number <= range.last;
  });
}

int choose_local_ip(const std::vector<sockaddr_in>& addresses, std::string* text) {
  for (const bool any : {false, true}) {
    for (const sockaddr_in& address : addresses) {
      if (is_loopback(address) || !(any || is_internal_ip(address))) continue;
      char buffer[INET_ADDRSTRLEN];
      *text = inet_ntop(AF_INET, &address.sin_addr, buffer, sizeof(buffer));
      return 0;
    }
  }
  return -1;
}

int get_local_ip(std::string* text) {
  std::vector<sockaddr_in> addresses;
  const int result = get_ipv4_addresses(&addresses);
  return result < 0 ? result : choose_local_ip(addresses, text);
}

std::string get_local_ip_str() {
  std::string text;
  // The result can be ignored, since a failure leaves the text empty.
  get_local_ip(&text);
  return text;
}

}  // namespace QOL_OS
