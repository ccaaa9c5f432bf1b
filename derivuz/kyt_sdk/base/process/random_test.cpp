#include "derivuz/kyt_sdk/base/process/random.h"

#include <gtest/gtest.h>

#include <set>

TEST(Random, DoesNotRepeatItself) {
  std::set<uint32_t> numbers;
  for (int i = 0; i < 10000; ++i) numbers.insert(kyt_sdk_impl::kyt_sdk_random());
  EXPECT_EQ(numbers.size(), 10000u);
}
