#include "commlib/qollib/os/process.h"

#include <gtest/gtest.h>
#include <sys/wait.h>

#include <cstdlib>
#include <filesystem>
#include <fstream>

#include "commlib/qollib/os/file/drive_root.h"
#include "commlib/qollib/os/machine.h"
#include "commlib/qollib/os/thread/thread.h"
#include "commlib/qollib/os/time/clock.h"
#include "testing/files/temp_root.h"
#include "testing/process/fresh_process.h"

namespace {

const QOL_Time_Value kProgramsStart = QOL_OS::gettimeofday();

TEST(Process, ExistsUntilItEnds) {
  EXPECT_TRUE(QOL_OS::is_process_exist(QOL_OS::getpid()));
  const pid_t child = fork();
  if (child == 0) _exit(0);
  siginfo_t ended;
  waitid(P_PID, child, &ended, WEXITED | WNOWAIT);
  EXPECT_FALSE(QOL_OS::is_process_exist(child)) << "it has ended, but nobody has waited for it";
  waitpid(child, nullptr, 0);
  QOL_PROCESS_PERF_INFO info;
  EXPECT_EQ(QOL_OS::get_process_perf_info(child, &info), -1);
  EXPECT_EQ(QOL_OS::get_process_start_time(child), 0u);
}

TEST(Process, KnowsItsNumbersAfterAFork) {
  EXPECT_EQ(QOL_OS::getpid(), ::getpid());
  EXPECT_EQ(QOL_OS::pthread_self(), static_cast<uint32_t>(gettid()));
  in_fresh_process([] {
    EXPECT_EQ(QOL_OS::getpid(), ::getpid());
    EXPECT_EQ(QOL_OS::pthread_self(), static_cast<uint32_t>(gettid()));
  });
}

TEST(Process, TellsItsOwnFigures) {
  QOL_PROCESS_PERF_INFO info;
  ASSERT_EQ(QOL_OS::get_self_perf_info(&info), 0);
  EXPECT_EQ(info.pid_, static_cast<uint32_t>(QOL_OS::getpid()));
  EXPECT_NEAR(info.start_time_.seconds(), kProgramsStart.seconds(), 100);
  EXPECT_GT(info.resident_size_, 100u * 1024);
}

TEST(Process, KeepsTheNameOfItsProgramAfterAnUpdate) {
  const std::string path = QOL_OS::get_program_path();
  if (!path.ends_with("/gameserver")) {  // a copy of this program does the rest
    const TempRoot root;
    const std::string copy = QOL_OS::native_path("C:\\gameserver");
    std::filesystem::copy_file(path, copy);
    EXPECT_EQ(std::system((copy + " --gtest_filter='Process.Keeps*'").c_str()), 0);
    return;
  }
  std::filesystem::copy_file(path, path + ".new");
  std::filesystem::rename(path + ".new", path);
  EXPECT_EQ(QOL_OS::get_program_path(), path);
}

TEST(Process, SignalZeroInstallsNothing) {
  EXPECT_EQ(QOL_OS::signal(0, SIG_IGN), nullptr);
  const sighandler_t before = QOL_OS::signal(SIGUSR2, SIG_IGN);
  EXPECT_EQ(QOL_OS::signal(SIGUSR2, before), SIG_IGN);
}

TEST(Machine, IsIdleAlsoWhileItWaitsForItsDisk) {
  std::string name;
  uint64_t user, nice, system, idle, waiting;
  std::ifstream("/proc/stat") >> name >> user >> nice >> system >> idle >> waiting;
  QOL_SYSTEM_PERF_INFO info;
  ASSERT_EQ(QOL_OS::get_system_perf_info(&info), 0);
  // The system's figure for the disk may fall a little.
  EXPECT_GT(info.idle_time_ + QOL_Time_Value(1), QOL_OS::ticks(idle + waiting));
}

TEST(Machine, TellsItsFigures) {
  QOL_SYSTEM_PERF_INFO info;
  ASSERT_EQ(QOL_OS::get_system_perf_info(&info), 0);
  EXPECT_GT(info.total_memory_, info.free_memory_);
  EXPECT_GT(info.free_memory_, 0u);
  EXPECT_GT(info.idle_time_.to_usec(), 0);
  EXPECT_GT(info.process_count_, 1u);
  EXPECT_GT(QOL_OS::get_btime(), 0);
}

}  // namespace
