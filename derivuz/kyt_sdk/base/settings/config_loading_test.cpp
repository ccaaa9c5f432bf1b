// The configuration file is loaded, replaced while threads log, and damaged.
#include "derivuz/kyt_sdk/base/settings/config_loading.h"

// Under the address sanitiser GCC 12 sees uninitialised memory in its own <regex>.
#pragma GCC diagnostic ignored "-Wmaybe-uninitialized"

#include <gtest/gtest.h>

#include <filesystem>
#include <fstream>
#include <regex>
#include <thread>

#include "commlib/qollib/os/file/file.h"
#include "derivuz/kyt_sdk/base/log/log.h"
#include "derivuz/kyt_sdk/base/log/net_log.h"
#include "derivuz/kyt_sdk/base/settings/configuration.h"
#include "derivuz/kyt_sdk/base/settings/log_opening.h"
#include "testing/files/folder_files.h"
#include "testing/files/temp_root.h"
#include "testing/hand_moved_clock.h"

namespace kyt_sdk_impl {
namespace {

using namespace KytSdkFramework;

constexpr char kWrongDivision[] = "<log_div_type_>9</log_div_type_>";  // there is no kind 9

// Gives each test a temporary root, and helpers to replace the file, start as the framework does,
// and reload.
class ConfigLoading : public testing::Test {
 protected:
  ~ConfigLoading() override {
    // The destructor's body runs before root_ is destroyed, so the log is finalised while the
    // temporary root still exists.
    KytSdkNetLogMsg::instance().finalize();
    set_config(default_config());
  }

  void write_conf(const std::string& content) {
    const std::string folder = root_.path() + "/TEMP/kytsdk_cfg";
    std::filesystem::create_directories(folder);
    // The stream is a temporary, so the file is complete and closed at the end of this statement.
    // The rename then replaces the old file in one step, and a reader never finds half a file.
    std::ofstream(folder + "/new") << "<Config>" << content << "</Config>";
    std::filesystem::rename(folder + "/new", folder + "/kyt_sdk_conf.xml");
  }

  // Does what the framework does at the start.
  void start() {
    // The order matters: the log's limits must be in force before the log opens, and the log must
    // be open before init_conf() reports on the file.
    set_config(preliminary_conf());
    init_log("C:\\TEMP", kLogDebug);
    init_conf();
    ASSERT_EQ(init_configured_log(), 0);
  }

  // Returns whether the file was put in force.
  static bool reload(int32_t expected = 0) {
    // Comparing pointers finds a new configuration even if its content is the same. Holding the
    // old one also keeps its address from being used again.
    const auto before = config();
    EXPECT_EQ(reload_sdk_conf(), expected);
    return config() != before;
  }

  static std::vector<std::string> log_lines(std::string_view path) {
    const std::string content = content_of(path);
    std::vector<std::string> lines;
    std::istringstream stream(content);
    for (std::string line; std::getline(stream, line);) lines.push_back(line);
    return lines;
  }

  TempRoot root_;
};

TEST_F(ConfigLoading, LeavesTheDefaultsInForceWithoutAFile) {
  start();
  EXPECT_EQ(get_max_proc_pkg_per_second(), 1000u);
  EXPECT_FALSE(reload(-1));
}

TEST_F(ConfigLoading, FollowsTheFile) {
  write_conf("<base_config_><max_proc_pkg_per_second_>7</max_proc_pkg_per_second_></base_config_>");
  start();
  EXPECT_EQ(get_max_proc_pkg_per_second(), 7u);
  // The file has the version that start() remembered, so the call succeeds without loading
  // anything.
  EXPECT_FALSE(reload());

  write_conf("<base_config_><max_proc_pkg_per_second_>8</max_proc_pkg_per_second_></base_config_>");
  EXPECT_TRUE(reload());
  EXPECT_EQ(get_max_proc_pkg_per_second(), 8u);

  // "x" is no number, so the load fails and the 8 from before must survive.
  write_conf("<base_config_><max_proc_pkg_per_second_>x</max_proc_pkg_per_second_></base_config_>");
  EXPECT_FALSE(reload(-1));
  EXPECT_EQ(get_max_proc_pkg_per_second(), 8u);
}

TEST_F(ConfigLoading, TriesAgainWhenTheLogCannotBeOpened) {
  start();
  write_conf(std::string("<log_config_><log_level_>2</log_level_>") + kWrongDivision +
             "</log_config_>");
  // The settings come into force before the log fails to open, so reload() is true although the
  // result is -1.
  EXPECT_TRUE(reload(-1));
  // The file hasn't changed, yet it is loaded again, because the failed call didn't remember its
  // version.
  EXPECT_TRUE(reload(-1));
  write_conf("<log_config_><log_level_>2</log_level_></log_config_>");
  EXPECT_TRUE(reload());
  EXPECT_TRUE(QOL_LIB::log_enabled(kLogDebug));
}

TEST_F(ConfigLoading, GivesLogLinesTheirHeadAndThrottlesThem) {
  write_conf("<log_config_><log_path_>C:\\logs</log_path_></log_config_>");
  start();
  HandMovedClock clock;
  // One error is logged in each of eight seconds. Those of seconds 0 and 5 are written, the other
  // six are held back, and a single notice stands between the two: three lines in all.
  for (int second = 0; second < 8; ++second) {
    SDK_LOG_LIMITED(kLogError, "second %d", second);
    clock.advance(std::chrono::seconds(1));
  }
  const std::vector<std::string> lines = log_lines("C:\\logs\\kyt_sdk.log");
  // The head must name this very process and thread, so their numbers go into the pattern.
  const std::string head = R"(\d{4}-\d\d-\d\d \d\d:\d\d:\d\d\.\d{6}\[ERROR\]\[PID:)" +
                           std::to_string(getpid()) + R"(\]\[TID:)" + std::to_string(gettid()) +
                           R"(\])";
  const std::string function = R"(\[kyt_sdk_impl::.*TestBody\] )";
  const std::string expected[] = {function + "second 0", "last 5 second, more error is not print",
                                  function + "second 5"};
  ASSERT_EQ(lines.size(), std::size(expected));
  for (size_t i = 0; i < lines.size(); ++i) {
    EXPECT_TRUE(std::regex_match(lines[i], std::regex(head + expected[i]))) << lines[i];
  }
}

// No line that the level lets through is lost.
TEST_F(ConfigLoading, ChangesTheLevelWhileThreadsLog) {
  constexpr int kThreads = 8;
  constexpr int kLinesEach = 2000;
  start();
  std::vector<std::thread> threads;
  // Counts the threads still logging, so that the loop below keeps changing the level until the
  // last one has finished.
  std::atomic<int> running{kThreads};
  for (int t = 0; t < kThreads; ++t) {
    threads.emplace_back([&] {
      for (int i = 0; i < kLinesEach; ++i) {
        SDK_LOG(kLogInfo, "sometimes");
        SDK_LOG(kLogError, "always");
      }
      --running;
    });
  }
  // The level alternates, so each file differs from the one before and each reload has to put it
  // in force.
  for (int level = kLogInfo; running > 0; level = level == kLogInfo ? kLogError : kLogInfo) {
    write_conf("<log_config_><log_level_>" + std::to_string(level) + "</log_level_></log_config_>");
    EXPECT_TRUE(reload());
    EXPECT_EQ(QOL_LIB::log_enabled(kLogInfo), level == kLogInfo);
  }
  for (std::thread& thread : threads) thread.join();

  int always = 0;
  for (const std::string& line : log_lines("C:\\TEMP\\kyt_sdk.log")) {
    // Adds 1 for a matching line and 0 for others. The "sometimes" lines are not counted, as their
    // number depends on when the level changes.
    always += line.ends_with("] always");
  }
  // Errors pass at both levels, so all 8 * 2000 = 16000 lines must be there.
  EXPECT_EQ(always, kThreads * kLinesEach);
}

TEST_F(ConfigLoading, PutsTheLogIntoANativeFolder) {
  // This path has no drive letter, and the log must appear at exactly this place, not below the
  // temporary root a second time.
  write_conf("<log_config_><log_path_>" + root_.path() + "/game</log_path_></log_config_>");
  start();
  SDK_LOG(kLogError, "here");
  EXPECT_EQ(log_lines(root_.path() + "/game/kyt_sdk.log").size(), 1u);
}

TEST_F(ConfigLoading, SetsTheLevelOfALogThatCannotBeOpenedAnew) {
  write_conf(std::string("<log_config_>") + kWrongDivision + "</log_config_>");
  // start() can't be used here, since it requires init_configured_log() to succeed.
  init_log("C:\\TEMP", kLogDebug);
  init_conf();
  EXPECT_EQ(init_configured_log(), -1);
  // The log was opened with kLogDebug, which lets this level through. That it is now off shows
  // that the configured level was applied despite the failure.
  EXPECT_FALSE(QOL_LIB::log_enabled(kLogInfo));
  EXPECT_TRUE(QOL_LIB::log_enabled(kLogError));
}

}  // namespace
}  // namespace kyt_sdk_impl
