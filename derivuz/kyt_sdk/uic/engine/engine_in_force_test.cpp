/*
 * Checks that a replaced engine dies with its last user, and that a replacement without enough
 * memory leaves the old engine in every seat. Only the lifetime and identity of the engines matter
 * here.
 */
#include "derivuz/kyt_sdk/uic/engine/engine_in_force.h"

#include <gtest/gtest.h>

#include <new>
#include <set>
#include <thread>

#include "testing/process/allocations.h"

namespace kyt_sdk_impl {
namespace {

std::shared_ptr<const UicMydirty> make_engine() {
  return std::make_shared<UicMydirty>(nullptr, nullptr, UicCheckSettings());
}

TEST(EngineInForce, IsFreedWhenItWasReplaced) {
  EngineInForce in_force;
  std::weak_ptr<const UicMydirty> first;
  {
    const auto engine = make_engine();
    first = engine;
    in_force.replace(engine);
  }
  auto used_by_a_check = in_force.get();
  in_force.replace(make_engine());
  EXPECT_FALSE(first.expired());
  used_by_a_check.reset();
  EXPECT_TRUE(first.expired()) << "although this thread hasn't asked for the new one";
}

TEST(EngineInForce, IsTheSameForAllThreadsWhenItCannotBeReplaced) {
  EngineInForce in_force;
  const auto first = make_engine(), second = make_engine();
  in_force.replace(first);
  // Memory runs out while replace() still fills its local array, before it swaps the first seat.
  fail_allocation(30);
  EXPECT_THROW(in_force.replace(second), std::bad_alloc);
  fail_allocation(0);

  // Threads are numbered in turn, so 64 new ones reach all 64 seats.
  std::set<const UicMydirty*> seen;
  for (int i = 0; i < 64; ++i) {
    std::thread([&] { seen.insert(in_force.get().get()); }).join();
  }
  EXPECT_EQ(seen, std::set{first.get()});
}

}  // namespace
}  // namespace kyt_sdk_impl
