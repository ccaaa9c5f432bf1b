#include "derivuz/kyt_sdk/framework/update/download/shared_download.h"

#include <gtest/gtest.h>

#include <atomic>
#include <optional>

#include "commlib/qollib/install/file_installer.h"
#include "commlib/qollib/os/thread/interruption.h"
#include "derivuz/kyt_sdk/base/settings/config_folder.h"
#include "testing/files/folder_files.h"
#include "testing/files/temp_root.h"
#include "testing/hand_moved_clock.h"
#include "testing/process/allocations.h"

namespace kyt_sdk_impl {
namespace {

using namespace std::chrono_literals;
using KytSdkFileUtility::kConfigFolder;

class SharedDownloads : public testing::Test {
 protected:
  struct Process {
    explicit Process(const std::string& name)
        : file(KytSdkFileUtility::get_file_full_name(name)), download(name, file.new_file()) {}

    QOL_LIB::FileInstaller file;
    SharedDownload download;
  };

  const TempRoot root_;
};

TEST_F(SharedDownloads, AreOnesOwnUnlessAnotherProcessIsAtThem) {
  std::atomic<bool> game_ends = true;
  const QOL_OS::InterruptibleScope scope(game_ends);  // nobody waits
  std::optional<Process> first("words");
  EXPECT_TRUE(first->download.is_ours());
  EXPECT_FALSE(Process("words").download.is_ours());
  EXPECT_FALSE(Process("words").download.is_ours()) << "the second took nothing with it";
  EXPECT_TRUE(Process("other").download.is_ours());
  first.reset();
  EXPECT_TRUE(Process("words").download.is_ours());
  EXPECT_EQ(files_in(kConfigFolder), Files());
}

TEST_F(SharedDownloads, PassOnWhenTheyNoLongerGrow) {
  const HandMovedClock clock(1s);  // time flies
  const Process frozen("words");
  EXPECT_TRUE(Process("words").download.is_ours());
}

// A destructor that finds none would end the game.
TEST_F(SharedDownloads, TakeNoMemoryAtTheirEnd) {
  std::optional<Process> process("words");
  const int before = allocations();
  process.reset();
  EXPECT_EQ(allocations(), before);
}

}  // namespace
}  // namespace kyt_sdk_impl
