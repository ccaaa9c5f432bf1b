/*
 * Tests families and their registry in memory, without an export to a file. The cases cover how
 * label values are paired with names, what each insert behavior does with a name that is used
 * again, and whether counts stay exact while several threads add and collect.
 */
#include "commlib/comm/server/metrics/registry.h"

#include <gtest/gtest.h>

#include <sstream>
#include <thread>

#include "testing/process/allocations.h"

namespace comm::metrics {
namespace {

using prometheus::Counter;
using Behavior = Registry::InsertBehavior;

TEST(MetricFamily, PairsItsLabelNamesWithEachMetricsValues) {
  Registry registry(Behavior::Throw);
  auto& family = MetricFamilyBuilder<Counter>()
                     .name("x")
                     .help("Help")
                     .labels({{"z", "1"}, {"a", "2"}})
                     .label_names({"cmd", "ret"})
                     .register_family(registry);
  EXPECT_EQ(TextSerializer().Serialize(registry.Collect()), "# HELP x Help\n# TYPE x counter\n");

  family.Add({"10"}).Increment();
  // The counter that is passed in must not replace the one already there, or the first increment
  // would be lost and the output would show 1 instead of 2.
  family.Add({"10"}, std::make_unique<Counter>()).Increment();
  family.Add({"a", "b", "c"}).Increment(3);
  // This metric would print the same labels as the one with three values, whose third is dropped.
  // Removing it must leave the other and its 3 in place.
  family.Remove(&family.Add({"a", "b"}));
  EXPECT_EQ(TextSerializer().Serialize(registry.Collect()),
            "# HELP x Help\n# TYPE x counter\n"
            "x{a=\"2\",z=\"1\",cmd=\"10\",ret=\"\"} 2\n"
            "x{a=\"2\",z=\"1\",cmd=\"a\",ret=\"b\"} 3\n");

  // Made before the measurement, so that its own allocations don't count.
  const Texts known{"10"};
  const int before = allocations();
  family.Add(known).Increment();
  EXPECT_EQ(allocations(), before);
}

TEST(MetricRegistry, DealsWithASecondFamilyOfOneNameAsItIsTold) {
  const struct {
    Behavior behavior;
    Labels labels;
    std::string outcome;
  } kCases[] = {
      {Behavior::Merge, {}, "the first"},
      {Behavior::Merge, {{"a", "b"}}, "Family name already exists"},
      {Behavior::Throw, {}, "Family name already exists"},
      {Behavior::NonStandardAppend, {}, "another"},
  };
  for (const auto& c : kCases) {
    Registry registry(c.behavior);
    const auto* first = &registry.Add<Counter>({"x", "", {}, {}});
    std::string outcome;
    try {
      outcome = &registry.Add<Counter>({"x", "", c.labels, {}}) == first ? "the first" : "another";
    } catch (const std::invalid_argument& error) {
      outcome = error.what();
    }
    EXPECT_EQ(outcome, c.outcome);
    // A name of another kind is refused even under NonStandardAppend, and the failed call must
    // leave the number of families as it was.
    EXPECT_THROW(registry.Add<prometheus::Gauge>({"x", "", {}, {}}), std::invalid_argument);
    EXPECT_EQ(registry.Collect().size(), outcome == "another" ? 2u : 1u);
  }
}

TEST(MetricRegistry, ThreadsCountWhileOneCollects) {
  Registry registry(Behavior::Merge);
  std::vector<std::jthread> threads;
  for (int thread = 0; thread < 4; ++thread) {
    threads.emplace_back([&] {
      for (int i = 0; i < 1000; ++i) {
        registry.Add<Counter>({"x", "", {}, {"n"}}).Add({std::to_string(i % 100)}).Increment();
        if (i % 100 == 0) registry.Collect();
      }
    });
  }
  // Joins the threads, so that the counts are final. Each of the 4 threads meets each of the 100
  // label values 1000 / 100 = 10 times, which makes 40.
  threads.clear();
  const auto metrics = registry.Collect().at(0).metric;
  EXPECT_EQ(metrics.size(), 100u);
  for (const auto& metric : metrics) EXPECT_EQ(metric.counter.value, 40);
}

}  // namespace
}  // namespace comm::metrics
