#include "derivuz/kyt_sdk/base/own_service.h"

#include <gtest/gtest.h>

TEST(OwnService, KnowsItsAddressAsNumberAndText) {
  kyt_sdk_impl::KytSdkSelfSvcInfo& self = kyt_sdk_impl::KytSdkSelfSvcInfo::instance();
  EXPECT_NE(self.local_ip() >> 24, 127u);
  self.set_local_ip(0x0A010203);
  EXPECT_EQ(self.local_ip_text(), "10.1.2.3");
}
