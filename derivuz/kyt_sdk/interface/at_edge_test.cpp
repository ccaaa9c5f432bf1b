#include "derivuz/kyt_sdk/interface/at_edge.h"

#include <gtest/gtest.h>

#include <stdexcept>

#include "testing/log_lines.h"

namespace kyt_sdk_impl {
namespace {

TEST(AtEdge, TurnsExceptionsIntoAnswers) {
  const LogLines log;
  static const int value = 7;
  EXPECT_EQ(at_edge([] { return 5; }), 5);
  EXPECT_EQ(at_edge([] { return &value; }), &value);
  EXPECT_EQ(at_edge([]() -> int32_t { throw std::runtime_error("no memory"); }), kCallFailed);
  EXPECT_EQ(at_edge([]() -> const int* { throw 7; }), nullptr);
  const std::string who =
      std::to_string(kLogError) +
      " [kyt_sdk_impl::AtEdge_TurnsExceptionsIntoAnswers_Test::TestBody] failed: ";
  EXPECT_EQ(log.lines(),
            (std::vector<std::string>{who + "no memory", who + "not a std::exception"}));
}

}  // namespace
}  // namespace kyt_sdk_impl
