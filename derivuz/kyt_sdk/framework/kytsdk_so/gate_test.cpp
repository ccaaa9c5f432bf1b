#include "derivuz/kyt_sdk/framework/kytsdk_so/gate.h"

#include <gtest/gtest.h>

#include <thread>
#include <vector>

#include "testing/eventually.h"

namespace kyt_sdk_impl {
namespace {

using namespace std::chrono_literals;

struct GateTest : testing::Test {
  bool admits() { return static_cast<bool>(Gate::Visit(gate)); }

  int farewells = 0;
  Gate gate{[this] { ++farewells; }};
};

TEST_F(GateTest, StaysClosedWhileTheKeeperWaitsForAVisitor) {
  EXPECT_FALSE(admits());
  gate.open();
  {
    const Gate::Visit visit(gate);
    EXPECT_TRUE(visit);
    EXPECT_FALSE(Gate::Closure(gate, 1ms));
    EXPECT_FALSE(admits());
    EXPECT_FALSE(Gate::Closure(gate, 1h)) << "the closure before has waited already";
  }
  EXPECT_TRUE(Gate::Closure(gate, 0ms));
  gate.open();
  EXPECT_TRUE(admits());
}

TEST_F(GateTest, LetsTheKeeperInAmongVisitorsWhoNeverPause) {
  int pair[2] = {};  // equal whenever a visitor looks
  std::atomic<int> visits{0};
  std::vector<std::jthread> visitors;
  for (int i = 0; i < 4; ++i) {
    visitors.emplace_back([&](std::stop_token stop) {
      while (!stop.stop_requested()) {
        const Gate::Visit visit(gate);
        if (!visit) continue;
        ASSERT_EQ(pair[0], pair[1]);
        ++visits;
      }
    });
  }
  for (int round = 0; round < 30; ++round) {
    gate.open();
    const int before = visits;
    ASSERT_TRUE(eventually([&] { return visits > before; }));
    const Gate::Closure alone(gate, 10s);
    ASSERT_TRUE(alone);
    ++pair[0];
    std::this_thread::yield();
    ++pair[1];
  }
}

TEST_F(GateTest, SaysFarewellOnceWhenItIsSealed) {
  gate.open();
  gate.seal(1h);
  EXPECT_EQ(farewells, 1);
  gate.open();
  EXPECT_FALSE(admits());
  EXPECT_FALSE(Gate::Closure(gate, 0ms));
  gate.seal(1h);
  EXPECT_EQ(farewells, 1);
}

TEST_F(GateTest, LeavesTheFarewellToTheLastVisitor) {
  gate.open();
  {
    const Gate::Visit first(gate);
    {
      const Gate::Visit second(gate);
      gate.seal(1ms);
    }
    EXPECT_EQ(farewells, 0);
  }
  EXPECT_EQ(farewells, 1);
}

TEST_F(GateTest, LeavesTheFarewellToItsKeeper) {
  {
    const Gate::Closure alone(gate, 0ms);
    gate.seal(1ms);
    gate.open();
    EXPECT_FALSE(admits());
    EXPECT_EQ(farewells, 0);
  }
  EXPECT_EQ(farewells, 1);
}

}  // namespace
}  // namespace kyt_sdk_impl
