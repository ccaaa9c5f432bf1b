#include "commlib/qollib/os/address/address_text.h"

#include <arpa/inet.h>
#include <gtest/gtest.h>

#include <cerrno>
#include <string>

#include "commlib/qollib/os/address/mapped_address.h"
#include "commlib/qollib/os/error_number.h"

namespace {

// Returns what the text is read as, in the system's shortest form, or "none".
std::string parsed(int family, const char* text) {
  in6_addr address{};
  char shortest[INET6_ADDRSTRLEN];
  if (QOL_OS::inet_pton(family, text, &address) != 1) return "none";
  return ::inet_ntop(family, &address, shortest, sizeof(shortest));
}

TEST(AddressText, ReadsAddresses) {
  const struct {
    int family;
    const char* text;
    const char* address;
  } cases[] = {
      {AF_INET, "10.1.2.3", "10.1.2.3"},
      {AF_INET, "10.1.2.3:9000", "10.1.2.3"},
      {AF_INET, "10.1.2.256", "none"},
      {AF_INET, "10.1.2", "none"},
      {AF_INET, "proxy", "none"},
      {AF_INET6, "fe80::1", "fe80::1"},
      {AF_INET6, "::ffff:10.1.2.3", "::ffff:10.1.2.3"},
      {AF_INET6, "1::2::3", "none"},
      {AF_INET6, "1:.2", "none"},
      {AF_INET6, "::10.1.2.256", "none"},
  };
  for (const auto& c : cases) EXPECT_EQ(parsed(c.family, c.text), c.address) << c.text;

  errno = 0;
  EXPECT_EQ(parsed(AF_UNIX, "10.1.2.3"), "none");
  EXPECT_EQ(errno, QOL_OS::kFamilyNotSupported);
}

TEST(AddressText, WritesAddressesWhole) {
  sockaddr_in v4{};
  v4.sin_family = AF_INET;
  v4.sin_port = htons(9000);
  v4.sin_addr.s_addr = INADDR_NONE;
  sockaddr_in6 v6{};
  v6.sin6_family = AF_INET6;
  v6.sin6_port = htons(80);
  v6.sin6_addr = in6addr_loopback;
  const auto* const ip4 = reinterpret_cast<const sockaddr*>(&v4);
  const auto* const ip6 = reinterpret_cast<const sockaddr*>(&v6);

  char buffer[64];
  EXPECT_STREQ(QOL_OS::sockaddr_to_text(ip4, buffer, 16), "255.255.255.255");
  EXPECT_STREQ(QOL_OS::sockaddr_to_text(ip6, buffer, 16), "0:0:0:0:0:0:0:1");
  EXPECT_STREQ(QOL_OS::sockaddr_to_text_port(ip4, buffer, 22), "255.255.255.255#9000");
  EXPECT_STREQ(QOL_OS::sockaddr_to_text_port(ip6, buffer, 64), "0:0:0:0:0:0:0:1#80");

  EXPECT_EQ(QOL_OS::sockaddr_to_text_port(ip4, buffer, 21), nullptr) << "no room for a port";
  errno = 0;
  EXPECT_EQ(QOL_OS::sockaddr_to_text(ip4, buffer, 15), nullptr);
  EXPECT_EQ(errno, QOL_OS::kNoSpace);
}

TEST(MappedAddress, HoldsAnIpv4AddressInAnIpv6One) {
  const in_addr v4{htonl(0x0a010203)};
  in6_addr v6{};
  QOL_OS::map_v4_to_v6(v4, &v6);
  char text[40];
  EXPECT_STREQ(QOL_OS::inet_ntop(AF_INET6, &v6, text, sizeof(text)), "0:0:0:0:0:ffff:a01:203");

  in_addr back{};
  EXPECT_EQ(QOL_OS::v6_to_v4(v6, &back), 0);
  EXPECT_EQ(back.s_addr, v4.s_addr);

  v6.s6_addr[0] = 0xfe;
  EXPECT_EQ(QOL_OS::v6_to_v4(v6, &back), -1);
  EXPECT_EQ(errno, QOL_OS::kInvalid);
}

}  // namespace
