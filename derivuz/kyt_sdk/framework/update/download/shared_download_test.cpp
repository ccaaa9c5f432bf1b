#include "derivuz/kyt_sdk/framework/update/download/shared_download.h"

#include <gtest/gtest.h>
#include <unistd.h>

#include <atomic>
#include <cerrno>
#include <functional>
#include <optional>

#include "commlib/qollib/os/thread/interruption.h"
#include "commlib/qollib/os/time/clock.h"
#include "derivuz/kyt_sdk/base/settings/config_folder.h"
#include "testing/files/folder_files.h"
#include "testing/files/temp_root.h"
#include "testing/process/allocations.h"

// All tests of framework_test run as on a network disk without hard links: there, too, processes
// must share their downloads, and an update must keep the old file.
extern "C" int link(const char* file, const char*) noexcept {
  if (access(file, F_OK) == 0) errno = EPERM;
  return -1;
}

namespace kyt_sdk_impl {
namespace {

using KytSdkFileUtility::kConfigFolder;

class SharedDownloads : public testing::Test {
 protected:
  SharedDownloads() { KytSdkFileUtility::get_file_full_name("words"); }  // makes the folder

  const TempRoot root_;
};

// A clock that goes on by three seconds whenever it is read. The first `looks` times, it also calls
// `meanwhile`.
class BusyClock : public QOL_OS::ClockSource {
 public:
  BusyClock(int looks, std::function<void()> meanwhile)
      : looks_(looks), meanwhile_(std::move(meanwhile)) {
    QOL_OS::set_clock_source(this);
  }
  ~BusyClock() override { QOL_OS::set_clock_source(nullptr); }

  QOL_Time_Value wall() override { return {}; }
  QOL_Time_Value uptime() override {
    if (looks_-- > 0) meanwhile_();
    return now_ += QOL_Time_Value(3);
  }

 private:
  int looks_;
  const std::function<void()> meanwhile_;
  QOL_Time_Value now_;
};

TEST_F(SharedDownloads, BelongToOneProcessAtATime) {
  std::atomic<bool> game_ends = true;
  const QOL_OS::InterruptibleScope scope(game_ends);  // so that no wait takes time
  std::optional<SharedDownload> first("words");
  EXPECT_TRUE(first->is_ours());
  EXPECT_FALSE(SharedDownload("words").is_ours());
  EXPECT_FALSE(SharedDownload("words").is_ours()) << "the second must not remove the sign";
  EXPECT_TRUE(SharedDownload("other").is_ours());
  first.reset();
  EXPECT_TRUE(SharedDownload("words").is_ours());
  EXPECT_EQ(files_in(kConfigFolder), Files());
}

TEST_F(SharedDownloads, AreTakenOverWhenTheyNoLongerGrow) {
  std::optional<SharedDownload> frozen("words");
  const BusyClock clock(8, [&] { frozen->grow(); });
  const SharedDownload successor("words");
  EXPECT_TRUE(successor.is_ours());
  EXPECT_GE(QOL_OS::get_uptime().seconds(), 8 * 3 + 10);
  frozen.reset();
  EXPECT_EQ(files_in(kConfigFolder).size(), 1u) << "the sign that is there is the successor's";
}

TEST_F(SharedDownloads, AreNotAwaitedAgainWhenAnotherWaitingProcessHasTakenOver) {
  std::optional<SharedDownload> download("words");
  download->grow();
  const BusyClock clock(1, [&] {
    download.reset();
    download.emplace("words");
  });
  EXPECT_FALSE(SharedDownload("words").is_ours());
  EXPECT_LT(QOL_OS::get_uptime().seconds(), 10);
}

// A destructor that throws for lack of memory would end the game.
TEST_F(SharedDownloads, TakeNoMemoryAtTheirEnd) {
  std::optional<SharedDownload> download("words");
  const int before = allocations();
  download.reset();
  EXPECT_EQ(allocations(), before);
}

}  // namespace
}  // namespace kyt_sdk_impl
