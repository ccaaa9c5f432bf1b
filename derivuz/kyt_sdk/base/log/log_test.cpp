#include "derivuz/kyt_sdk/base/log/log.h"

#include <gtest/gtest.h>

namespace {

using kyt_sdk_impl::qualified_name;

TEST(SdkLog, NamesTheFunctionWithoutItsTypes) {
  EXPECT_EQ(qualified_name("int kyt_sdk_impl::KytSdkFramework::init(const char*)"),
            "kyt_sdk_impl::KytSdkFramework::init");
  EXPECT_EQ(qualified_name("std::unique_ptr<const Config> kyt_sdk_impl::load()"),
            "kyt_sdk_impl::load");
  EXPECT_EQ(qualified_name("kyt_sdk_impl::Task::Task(int)"), "kyt_sdk_impl::Task::Task");
  EXPECT_EQ(qualified_name("kyt_sdk_impl::get<List<A>, B>(int)::<lambda()>"), "kyt_sdk_impl::get");
}

}  // namespace
