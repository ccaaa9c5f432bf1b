#include "commlib/comm/server/application/timer_handler.h"

#include "commlib/comm/server/testing/application_test.h"

namespace {

using namespace std::chrono_literals;

class TimerHandler : public ApplicationTest {
 protected:
  TimerHandler() { clock_.set_wall(kPeriodStart + 100s); }

  // Returns a count of the period that has ended, as a monitoring agent reads it.
  static std::optional<uint64_t> in_snapshot(uint32_t id, uint32_t classify) {
    std::vector<QOL_STATUS_ITEM_INFO> rows;
    Comm_Stat_Monitor::instance().copy_counters_out(&rows, /*from_snapshot=*/true);
    for (const QOL_STATUS_ITEM_INFO& row : rows) {
      if (row.status_item_.item_id_ == QOL_STATUS_ITEM_ID{id, 0, classify})
        return row.status_item_.counter_;
    }
    return std::nullopt;
  }

  static constexpr std::chrono::seconds kPeriodStart{1800000000};
};

TEST_F(TimerHandler, RefreshesTheTimeAndTellsWhenItIsLate) {
  const auto loop = [&] {
    tick(500ms);
    EXPECT_EQ(Comm_Time_Cache::instance().current_time(), clock_.wall());
    EXPECT_FALSE(in_log("too late"));
    tick(600ms);
    EXPECT_TRUE(in_log("time update too late, interval = 600000usec"));
    EXPECT_EQ(counted_.of(comm::kStatClockLate, 0, 1), 1u);

    clock_.set_wall(kPeriodStart + 50s);
    tick();
    EXPECT_EQ(Comm_Time_Cache::instance().current_time(), clock_.wall()) << "also when set back";
  };
  EXPECT_EQ(run(loop), 0);
}

TEST_F(TimerHandler, EveryFiveMinutesItRunsTheWatchdogAndEndsAPeriod) {
  const auto loop = [&] {
    tick(199s);
    EXPECT_EQ(in_snapshot(comm::kStatPeriods, kUnclassified), std::nullopt);
    tick(1s);
    EXPECT_EQ(in_snapshot(comm::kStatPeriods, kUnclassified), 1u);
    tick(300s);
    EXPECT_GT(in_snapshot(comm::kStatFreeMemory, 2), 0u);
    EXPECT_LE(in_snapshot(comm::kStatSystemCpuRatio, 2).value_or(1001), 1000u);
    EXPECT_FALSE(in_log("more than five minutes"));
    tick(700s);
    EXPECT_TRUE(in_log("check monitor more than five minutes:real_second=700 100"));
  };
  EXPECT_EQ(run(loop), 0);
}

TEST_F(TimerHandler, TheBusDaemonHasNoWatchdogUnderKubernetes) {
  setenv("KUBERNETES_SERVICE_HOST", "10.0.0.1", 1);
  EXPECT_EQ(run([&] { tick(300s); }, "dazevar -t 1 -I 7 -P 9100"), 0);
  EXPECT_EQ(in_snapshot(comm::kStatSystemCpuRatio, 1), std::nullopt);
  unsetenv("KUBERNETES_SERVICE_HOST");
  EXPECT_EQ(run([&] { tick(300s); }, "dazevar -t 1 -I 7 -P 9100"), 0);
  EXPECT_NE(in_snapshot(comm::kStatSystemCpuRatio, 1), std::nullopt);
}

TEST_F(TimerHandler, WritesTheMetricsFileWhenTheEnvironmentNamesIt) {
  edit([](framework_config& config) { strcpy(config.common_info_.prom_path, "metrics"); });
  std::filesystem::create_directory("metrics");
  setenv("POD_NAME", "p1", 1);
  setenv("IDC_ID", "9", 1);
  unsetenv("POD_IP");  // the tests may run in a pod themselves
  EXPECT_EQ(run([&] { tick(30s); }), 0);
  EXPECT_TRUE(in_log("invalid env_pod_ip: POD_IP"));
  EXPECT_TRUE(files_in("metrics").empty());

  setenv("POD_IP", "10.0.0.1", 1);
  const auto appears_after_30_seconds = [&] {
    tick(29s);
    EXPECT_TRUE(files_in("metrics").empty());
    tick(1s);
    EXPECT_TRUE(std::filesystem::remove("metrics/p1-appframework-20039#9#10.0.0.1-7#.prom"));
  };
  const auto loop = [&] {
    appears_after_30_seconds();
    appears_after_30_seconds();
    clock_.set_wall(kPeriodStart - 24h);
    tick();
    appears_after_30_seconds();
  };
  EXPECT_EQ(run(loop), 0);
  for (const char* name : {"POD_NAME", "IDC_ID", "POD_IP"}) unsetenv(name);
}

}  // namespace
