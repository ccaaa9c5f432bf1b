/*
 * Checks the ranges of the internal network, the choice of the own address, and the listing of
 * interfaces. The first two work on fixed addresses, but the last asks the real system and needs
 * an interface with 127.0.0.1.
 */
#include "commlib/qollib/os/address/host_address.h"

#include <gtest/gtest.h>

#include "commlib/qollib/net/sockaddr.h"

namespace {

TEST(HostAddress, KnowsTheInternalNetwork) {
  const struct {
    const char* ip;
    bool internal;
  } cases[] = {
      {"8.255.255.255", false}, {"9.0.0.0", true},         {"10.1.2.3", true},
      {"11.255.255.255", true}, {"12.0.0.0", false},       {"21.0.0.1", true},
      {"22.255.255.255", true}, {"26.3.2.1", true},        {"27.0.0.0", false},
      {"28.0.0.0", true},       {"30.255.255.255", true},  {"100.63.255.255", false},
      {"100.64.0.0", true},     {"100.127.255.255", true}, {"172.15.0.1", false},
      {"172.32.255.255", true}, {"172.33.0.1", false},     {"192.168.0.1", true},
      {"0.0.0.0", true},        {"127.0.0.1", true},       {"127.0.0.2", false},
  };
  for (const auto& c : cases) EXPECT_EQ(QOL_Sockaddr_In(c.ip, 0).is_internal(), c.internal) << c.ip;
}

TEST(HostAddress, PrefersAnInternalAddressAsItsOwn) {
  const struct {
    std::vector<const char*> addresses;
    int result;
    const char* own;
  } cases[] = {
      {{"127.0.0.1", "8.8.8.8", "10.1.2.3", "10.1.2.4"}, 0, "10.1.2.3"},
      {{"127.0.0.1", "8.8.8.8", "8.8.4.4"}, 0, "8.8.8.8"},
      {{"127.0.0.1", "127.0.0.2"}, -1, "as before"},
  };
  for (const auto& c : cases) {
    std::vector<sockaddr_in> addresses;
    for (const char* ip : c.addresses) addresses.push_back(QOL_Sockaddr_In(ip, 0).in());
    // A known text shows in the last case that a result of -1 leaves it alone.
    std::string own = "as before";
    EXPECT_EQ(QOL_OS::choose_local_ip(addresses, &own), c.result);
    EXPECT_EQ(own, c.own);
  }
}

TEST(HostAddress, ListsTheInterfaces) {
  std::vector<sockaddr_in> addresses;
  ASSERT_EQ(QOL_OS::get_ipv4_addresses(&addresses), 0);
  bool loopback = false;
  for (const sockaddr_in& address : addresses) {
    loopback |= QOL_Sockaddr_In(address).ip_text() == "127.0.0.1";
  }
  EXPECT_TRUE(loopback);
}

}  // namespace
