#include "commlib/qollib/net/sockaddr.h"

#include <gtest/gtest.h>

namespace {

TEST(SockaddrIn, TakesDottedText) {
  const struct {
    const char* text;
    int result;
    const char* ip;
  } cases[] = {
      {"10.1.2.3", 0, "10.1.2.3"},
      {"proxy.test", -1, "255.255.255.255"},
      {"255.255.255.255", -1, "255.255.255.255"},
      {nullptr, -2, "1.1.1.1"},
  };
  for (const auto& c : cases) {
    QOL_Sockaddr_In address("1.1.1.1", 1);
    EXPECT_EQ(address.set(c.text, 9000), c.result);
    EXPECT_EQ(address.ip_text(), c.ip);
    EXPECT_EQ(address.port(), c.text ? 9000 : 1);
  }
}

TEST(SockaddrIn, IsAValue) {
  const QOL_Sockaddr_In one("10.1.2.3", 9000);
  QOL_Sockaddr_In copy(one);
  EXPECT_EQ(copy, one);
  EXPECT_EQ(copy.address(), reinterpret_cast<const sockaddr*>(&copy.in()))
      << "it points to its own record";

  copy.set(0x0a010203, 80);
  EXPECT_NE(copy, one);
  EXPECT_TRUE(copy.is_ip_equal(one));
  copy = one;
  EXPECT_EQ(copy, one);
}

}  // namespace
