/*
 * The pid file is tested with two toolkits in one process and with child processes, because the
 * lock must depend on who took it and not on who still has a handle. The watchdog gets readings
 * made by hand, so that its ratios and alarms can be worked out exactly; only the last test
 * measures the real system. Readings hold running totals, and a toolkit subtracts those of the
 * step before, so the order of the steps matters within a test.
 */
#include "commlib/qollib/server/server_toolkit.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <fstream>
#include <memory>

#include "commlib/qollib/os/file/file.h"
#include "testing/eventually.h"
#include "testing/files/folder_files.h"
#include "testing/files/temp_root.h"
#include "testing/log_lines.h"
#include "testing/process/child_process.h"

namespace {

using Reading = QOL_Server_Toolkit::Reading;

QOL_Time_Value ms(int count) { return QOL_Time_Value(std::chrono::milliseconds(count)); }

size_t lines_with(const LogLines& log, const char* text) {
  return std::ranges::count_if(log.lines(),
                               [&](auto& line) { return line.find(text) != line.npos; });
}

TEST(ServerToolkit, ThePidFileKeepsASecondServerOut) {
  const TempRoot root;
  const std::string base = root.path() + "/gamesvr";
  const auto content = [&] { return content_of(base + ".pid"); };
  // This is longer than any process id on Linux, so old digits would be left behind the new id if
  // the file weren't cut first.
  std::ofstream(base + ".pid") << "123456789012";  // left by a server that was killed
  QOL_Server_Toolkit second;
  {
    // The inner block ends the first toolkit, and with it the lock, before the second one tries
    // again.
    QOL_Server_Toolkit first;
    ASSERT_EQ(first.out_pid_file(base), 0);
    EXPECT_EQ(content(), std::to_string(getpid()));

    // The lock doesn't stop ordinary writes. This text shows whether the failed attempt below
    // touches the file.
    std::ofstream(base + ".pid") << "the first one's";
    EXPECT_EQ(second.out_pid_file(base), -1);
    EXPECT_EQ(errno, 16);
    EXPECT_EQ(content(), "the first one's");
  }
  EXPECT_EQ(second.out_pid_file(base), 0);
  // Opening can create the file but not the folder it belongs in.
  EXPECT_EQ(QOL_Server_Toolkit().out_pid_file(root.path() + "/no/folder"), -1);
}

TEST(ServerToolkit, AForkedChildNeitherKeepsNorReleasesTheLockOfThePidFile) {
  const TempRoot root;
  const std::string base = root.path() + "/gamesvr";
  auto first = std::make_unique<QOL_Server_Toolkit>();
  ASSERT_EQ(first->out_pid_file(base), 0);
  // Destroys the toolkit of whichever process calls it: first the child's copy, later the server's
  // own.
  const auto end = [&] { return first.reset(), 0; };
  // The child's process id differs from the one that the toolkit stored, so its copy closes the
  // handle without unlocking.
  EXPECT_EQ(ChildProcess(end).wait(), 0);
  QOL_Server_Toolkit second;
  EXPECT_EQ(second.out_pid_file(base), -1);

  // This child stays alive with its inherited handle while the server's toolkit goes away.
  const ChildProcess child([] { return pause(); });
  end();
  EXPECT_EQ(second.out_pid_file(base), 0);
}

TEST(ServerToolkit, RatiosCoverTheTimeSinceTheLastStep) {
  const struct {
    const char* behaviour;
    // The idle time is the sum of eight processors. In the first case, 6000 / 8 = 750 of 1000 ms
    // were idle, which leaves a system ratio of 250.
    int elapsed, user, system, idle_of_eight, thread;  // in milliseconds
    uint32_t process_ratio, system_ratio, thread_ratio;
    bool alarm;
  } kCases[] = {
      {"a quiet second", 1000, 100, 50, 6000, 80, 150, 250, 80, false},
      {"a busy process", 1000, 600, 300, 7000, 400, 900, 125, 400, true},
      {"a busy machine", 2000, 0, 0, 2400, 0, 0, 850, 0, true},
      {"a busy thread", 1000, 840, 0, 7000, 850, 840, 125, 850, true},
      {"the sum of idle times overflows", 1000, 0, 0, -6000, 0, 0, 125, 0, false},
      {"more idle ticks than time", 1000, 0, 0, 8080, 0, 0, 0, 0, false},
      {"no time has passed", 0, 10, 10, 0, 10, 0, 0, 0, false},
  };
  // All cases share this toolkit, and their order counts: when the idle sum falls, the system
  // ratio keeps the 125 of the case before. In the next case, 8080 / 8 = 1010 ms is capped at the
  // 1000 that passed, so the ratio is 0.
  QOL_Server_Toolkit toolkit;
  Reading reading;
  reading.processors = 8;
  // The thread must be in the first reading already, or the first case would have nothing to
  // subtract from.
  reading.threads[7] = {};
  toolkit.watchdog_step(reading);
  for (const auto& c : kCases) {
    SCOPED_TRACE(c.behaviour);
    const LogLines log;
    reading.system.uptime_ += ms(c.elapsed);
    reading.system.idle_time_ += ms(c.idle_of_eight);
    reading.process.user_time_ += ms(c.user);
    reading.process.system_time_ += ms(c.system);
    reading.threads[7].user_time_ += ms(c.thread);
    toolkit.watchdog_step(reading);
    EXPECT_EQ(toolkit.process_cpu_ratio(), c.process_ratio);
    EXPECT_EQ(toolkit.system_cpu_ratio(), c.system_ratio);
    EXPECT_EQ(toolkit.max_thread_cpu_ratio(), c.thread_ratio);
    // The limit of 850 per mille is logged as a percentage. A ratio of exactly 850 raises the
    // alarm too, as the busy machine and the busy thread show.
    EXPECT_EQ(lines_with(log, "threshold [85.0"), c.alarm ? 1u : 0u);
  }
}

TEST(ServerToolkit, ANewThreadHasNoRatioYet) {
  const LogLines log;
  QOL_Server_Toolkit toolkit;
  Reading reading;
  toolkit.watchdog_step(reading);
  EXPECT_TRUE(log.lines().empty()) << "the first step has nothing to compare with";
  reading.system.uptime_ = ms(1000);
  // This thread is missing from the reading before, so no difference can be formed. It is logged
  // and left out instead of getting a ratio of 0.
  reading.threads[9] = {ms(500), ms(500)};
  toolkit.watchdog_step(reading);
  EXPECT_TRUE(toolkit.thread_cpu_ratios().empty());
  EXPECT_EQ(lines_with(log, "calculation_thread_cpu_ratios not find thread_id:9"), 1u);
}

TEST(ServerToolkit, TheFirstStepKnowsTheMemory) {
  QOL_Server_Toolkit toolkit;
  Reading reading;
  reading.system.total_memory_ = 4000;
  for (const uint64_t free : {1000, 2000}) {
    reading.system.free_memory_ = free;
    toolkit.watchdog_step(reading);
    // With 1000 of 4000 bytes free, 750 per mille are in use, and 1000 - 1000 / 4 gives the same.
    EXPECT_EQ(toolkit.memory_use_ratio(), 1000 - free / 4);
    EXPECT_EQ(toolkit.watchdog_memory_value(), free);
  }
}

TEST(ServerToolkit, GrowthOf300MiBIsLoggedSixTimes) {
  constexpr uint64_t kLeak = 300 << 20;
  const LogLines log;
  QOL_Server_Toolkit toolkit;
  // Makes one step with the given size and returns the number of alarms since the test began, not
  // just those of this step.
  const auto alarms_after = [&](uint64_t size) {
    Reading reading;
    reading.process.virtual_size_ = size;
    toolkit.watchdog_step(reading);
    return lines_with(log, "Monitor could memory leak");
  };
  EXPECT_EQ(alarms_after(5000), 0u);
  EXPECT_EQ(alarms_after(1000), 0u) << "the checkpoint drops";
  // One byte less than the limit is still no alarm.
  EXPECT_EQ(alarms_after(1000 + kLeak - 1), 0u);
  // The size stays the same, but each step compares it with the checkpoint and not with the last
  // step. The sixth alarm moves the checkpoint, so the growth is then 0.
  for (size_t i = 1; i <= 6; ++i) EXPECT_EQ(alarms_after(1000 + kLeak), i);
  EXPECT_EQ(alarms_after(1000 + kLeak), 6u) << "the checkpoint has moved up";
}

TEST(ServerToolkit, SeesThisThreadAtWork) {
  QOL_Server_Toolkit toolkit;
  // One step can't be enough: a thread gets a ratio only once it is in two readings, and that may
  // still round down to 0.
  EXPECT_TRUE(eventually([&] {
    EXPECT_EQ(toolkit.watchdog_step(), 0);  // the step itself takes processor time
    const auto own = toolkit.thread_cpu_ratios().find(gettid());
    return own != toolkit.thread_cpu_ratios().end() && own->second > 0;
  }));
  // Idle time is capped at the elapsed time, so the ratio can't leave the range of 0 to 1000.
  EXPECT_LE(toolkit.system_cpu_ratio(), 1000u);
  EXPECT_GT(toolkit.watchdog_memory_value(), 0u);
}

}  // namespace
