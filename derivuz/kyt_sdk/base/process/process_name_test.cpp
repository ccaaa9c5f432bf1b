#include "derivuz/kyt_sdk/base/process/process_name.h"

#include <gtest/gtest.h>

TEST(ProcessName, IsThatOfTheRunningProgram) {
  using namespace kyt_sdk_impl::KytSdkProcessUtility;
  EXPECT_EQ(get_process_base_name(), "sdk_base_test");
  EXPECT_TRUE(get_process_name().starts_with('/'));
}
