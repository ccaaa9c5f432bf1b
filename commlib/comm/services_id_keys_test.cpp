/*
 * Checks that keys compare field by field in the order of declaration, and that the short
 * constructor fills in the default tags and values.
 */
#include "commlib/comm/services_id_keys.h"

#include <gtest/gtest.h>

namespace {

TEST(ServicesIdPairKey, OrdersByItsFieldsInTurn) {
  const ServicesId data_proxy(20039, 0);
  const ServicesId business_proxy(20040, 0);
  const ServicesIdPairKey ascending[] = {
      {1, 9, business_proxy, 9, 9, business_proxy},
      {2, 1, business_proxy, 9, 9, business_proxy},
      {2, 2, data_proxy, 9, 9, business_proxy},
      {2, 2, business_proxy, 1, 9, business_proxy},
      {2, 2, business_proxy, 1, 9, ServicesId(20040, 1)},
      {business_proxy, data_proxy},  // the tags are 0xFFFF
  };
  // Comparing neighbours is enough. The third key has the smaller service, yet follows the second
  // because its value 2 outranks 1.
  for (size_t i = 1; i < std::size(ascending); ++i) EXPECT_LT(ascending[i - 1], ascending[i]) << i;
  EXPECT_EQ(ServicesIdPairKey(data_proxy, business_proxy),
            ServicesIdPairKey(0xFFFF, 0, data_proxy, 0xFFFF, 0, business_proxy));
}

}  // namespace
