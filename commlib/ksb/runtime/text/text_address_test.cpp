#include "commlib/ksb/runtime/text/text_address.h"

#include <gtest/gtest.h>

#include <string>

#include "commlib/ksb/runtime/result.h"

namespace {

TEST(AddressText, IsReadAndWritten) {
  uint32_t address = 0;
  EXPECT_EQ(ksb_text_to_ip(&address, "192.168.100.200"), 0);
  char text[16];
  EXPECT_EQ(ksb_ip_to_text(text, sizeof(text), address), 0);
  EXPECT_STREQ(text, "192.168.100.200");
  EXPECT_EQ(ksb_text_to_ip(&address, "localhost"), ksb::kNotAnAddress);
  EXPECT_EQ(ksb_text_to_ip(&address, "255.255.255.255"), ksb::kNotAnAddress);
}

TEST(AddressText, FillsArrays) {
  uint32_t expected = 0;
  ksb_text_to_ip(&expected, "10.0.0.2");
  uint32_t addresses[3];
  size_t count = 0;
  char text[] = "10.0.0.1 10.0.0.2";
  EXPECT_EQ(ksb_str_to_ip_array(addresses, 3, text, &count, nullptr), 0);
  EXPECT_EQ(count, 2u);
  EXPECT_EQ(addresses[1], expected);
}

}  // namespace
