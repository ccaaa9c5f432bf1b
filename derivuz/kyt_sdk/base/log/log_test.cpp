#include "derivuz/kyt_sdk/base/log/log.h"

#include <gtest/gtest.h>

namespace {

TEST(SdkLog, NamesTheFunctionWithoutItsTypes) {
  constexpr struct {
    std::string_view signature, name;
  } kCases[] = {
      {"int kyt_sdk_impl::KytSdkFramework::init(const char*)",
       "kyt_sdk_impl::KytSdkFramework::init"},
      {"std::unique_ptr<const Config> kyt_sdk_impl::load()", "kyt_sdk_impl::load"},
      {"kyt_sdk_impl::Task::Task(int)", "kyt_sdk_impl::Task::Task"},
      {"kyt_sdk_impl::get<List<A>, B>(int)::<lambda()>", "kyt_sdk_impl::get"},
      {"int kyt_sdk_impl::{anonymous}::Task::run()", "kyt_sdk_impl::Task::run"},
  };
  for (const auto& each : kCases) {
    const auto [scope, name] = kyt_sdk_impl::function_name(each.signature);
    EXPECT_EQ(std::string(scope) + std::string(name), each.name);
  }
}

TEST(SdkLog, NamesWhoCallsAHelper) {
  const auto caller = [](const char* function = kyt_sdk_impl::calling_function()) {
    return kyt_sdk_impl::function_name(function).name;
  };
  EXPECT_EQ(caller(), "SdkLog_NamesWhoCallsAHelper_Test::TestBody");
  EXPECT_EQ([&] { return caller(); }(), caller()) << "a lambda belongs to the function around it";
}

}  // namespace
