/*
 * Runs the look-ups of resolver.h and host_entry.h against a fixed table, so that no result
 * depends on a name server. The tests read the same entry in different ways: as arrays of socket
 * addresses, as the name of an address, and as host entries. Names and addresses outside the table
 * must fail.
 */
#include "commlib/qollib/os/address/resolver.h"

#include <arpa/inet.h>
#include <gtest/gtest.h>

#include <cstring>
#include <string>

#include "commlib/qollib/net/sockaddr.h"
#include "commlib/qollib/os/address/host_entry.h"
#include "testing/network/fixed_resolver.h"

namespace {

class ResolverTest : public testing::Test {
 protected:
  // Two IPv4 addresses and one IPv6 address under one name show that a look-up returns its own
  // family alone.
  FixedResolver names_{{{"proxy.test", {"127.0.0.5", "127.0.0.6", "::1"}}}};
};

TEST_F(ResolverTest, FillsInAsManyAddressesAsThereIsRoomFor) {
  // No room, too little, just enough, and more than enough.
  for (const int room : {0, 1, 2, 5}) {
    sockaddr_in found[5];
    int count = room;
    ASSERT_EQ(QOL_OS::getaddrinfo_to_sockaddr_in("proxy.test", 9000, &count, found), 0);
    // Room for 5 still gives 2, as ::1 is of the other family.
    ASSERT_EQ(count, std::min(room, 2));
    for (int i = 0; i < count; ++i) {
      EXPECT_EQ(QOL_Sockaddr_In(found[i]),
                QOL_Sockaddr_In(i == 0 ? "127.0.0.5" : "127.0.0.6", 9000));
    }
  }
  sockaddr_in6 found[5];
  int count = 5;
  EXPECT_EQ(QOL_OS::gethostbyname_to_sockaddr_in6("proxy.test", 9000, &count, found), 0);
  EXPECT_EQ(count, 1);
  EXPECT_EQ(ntohs(found[0].sin6_port), 9000);
}

TEST_F(ResolverTest, ReportsUnknownNames) {
  sockaddr_in found;
  int count = 1;
  // The same failure comes as the resolver's error from one function and as -1 from the other.
  EXPECT_EQ(QOL_OS::getaddrinfo_to_sockaddr_in("other.test", 1, &count, &found), EAI_NONAME);
  EXPECT_EQ(QOL_OS::gethostbyname_to_sockaddr_in("other.test", 1, &count, &found), -1);
  EXPECT_NE(QOL_Sockaddr_In().set_by_name("other.test", 1), 0);
}

TEST_F(ResolverTest, NamesAnAddress) {
  QOL_Sockaddr_In address;
  ASSERT_EQ(address.set_by_name("proxy.test", 9000), 0);
  // The name takes 11 bytes with its closing null, so it fits whole.
  char name[16];
  EXPECT_EQ(address.get_host_name(name, sizeof(name)), 0);
  EXPECT_STREQ(name, "proxy.test");
  // Room for five letters and the closing null.
  EXPECT_EQ(QOL_OS::gethostbyaddr_in(address.in(), name, 6), 0);
  EXPECT_STREQ(name, "proxy") << "cut to the room there is";
  EXPECT_EQ(QOL_OS::gethostbyaddr_in(QOL_Sockaddr_In("127.0.0.7", 0).in(), name, 16), -1);
}

TEST_F(ResolverTest, AnswersWithHostEntries) {
  const hostent* entry = QOL_OS::gethostbyname("proxy.test", AF_INET6);
  ASSERT_NE(entry, nullptr);
  EXPECT_EQ(entry->h_length, 16);
  EXPECT_EQ(memcmp(entry->h_addr_list[0], &in6addr_loopback, 16), 0);
  EXPECT_EQ(entry->h_addr_list[1], nullptr);

  const in_addr address = QOL_Sockaddr_In("127.0.0.6", 0).in().sin_addr;
  // Fills the same record of this thread again, so the checks of the first answer had to come
  // before.
  entry = QOL_OS::gethostbyaddr(&address, sizeof(address), AF_INET);
  ASSERT_NE(entry, nullptr);
  EXPECT_STREQ(entry->h_name, "proxy.test");
  EXPECT_EQ(memcmp(entry->h_addr_list[0], &address, sizeof(address)), 0);

  EXPECT_EQ(QOL_OS::gethostbyname("other.test"), nullptr);
}

}  // namespace
