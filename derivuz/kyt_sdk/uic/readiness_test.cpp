/*
 * Tests check_readiness() with stored statuses, a configuration and files that each test arranges
 * under a temporary root. Statuses and configuration outlive a test, so the tests that change them
 * put back the defaults at their end.
 */
#include "derivuz/kyt_sdk/uic/readiness.h"

#include <gtest/gtest.h>

#include "commlib/qollib/os/file/directory.h"
#include "commlib/qollib/os/file/file.h"
#include "derivuz/kyt_sdk/base/result_code.h"
#include "derivuz/kyt_sdk/base/sdk_state.h"
#include "derivuz/kyt_sdk/base/settings/config_folder.h"
#include "derivuz/kyt_sdk/base/settings/configuration.h"
#include "testing/files/temp_root.h"
#include "testing/hand_moved_clock.h"
#include "testing/log_lines.h"

namespace kyt_sdk_impl {
namespace {

TEST(Readiness, TellsWhatIsMissing) {
  struct Case {
    const char* behaviour;
    int32_t network;
    int32_t thread;
    uint32_t forced;
    int32_t result;
    // 0: no database. 1: one that has the vocabulary. 2: one that has another file. None of them
    // can be reached.
    uint8_t database_file = 0;
  };
  // In the last row, a database is listed, so the bad network status isn't looked at. That
  // database has another file than the vocabulary, so it needn't be reached, and the result is 0.
  const Case kCases[] = {
      {"all is there", 0, 0, 0, 0},
      {"no backend", kBackendUnreachable, 0, 0, kBackendUnreachable},
      {"no thread", 0, kThreadNotStarted, 0, kThreadNotStarted},
      {"neither, but the operator wants it so", kBackendUnreachable, kThreadNotStarted, 1, 0},
      {"no database", 0, 0, 0, kBackendUnreachable, 1},
      {"no database, but the operator wants it so", 0, 0, 1, 0, 1},
      {"no backend, but a database for another file", kBackendUnreachable, 0, 0, 0, 2},
  };
  const TempRoot root;
  HandMovedClock clock;
  for (const Case& c : kCases) {
    SCOPED_TRACE(c.behaviour);
    const auto settings = default_config();
    settings->uic_config_.if_force_init_succ_when_network_error_ = c.forced;
    // Both 1 and 2 become a count of one database; the next line keeps them apart by the type.
    settings->config_from_mysql_.cnt_ = c.database_file != 0;
    settings->config_from_mysql_.config_list_[0].type_ = c.database_file;
    set_config(settings);
    KytSdkFramework::set_frame_init_network_status(c.network);
    KytSdkFramework::set_frame_init_thread_status(c.thread);
    clock.advance(std::chrono::minutes(1));  // else the log would leave out repeated lines
    const LogLines log;
    EXPECT_EQ(check_readiness("vocabulary.txt"), c.result);
    // The line must appear in just the rows that expect kBackendUnreachable. The digits are
    // written out, so a changed code is noticed too.
    EXPECT_EQ(log.text().find("check_network_connect fail:ret: 5043001") != std::string::npos,
              c.result == kBackendUnreachable);
  }
  set_config(default_config());
  KytSdkFramework::set_frame_init_network_status(0);
  KytSdkFramework::set_frame_init_thread_status(0);
}

TEST(Readiness, MakesTheFolderOfTheVocabulary) {
  const TempRoot root;
  // No vocabulary was put into the root, so this also shows that a missing one is no failure.
  EXPECT_EQ(check_readiness("vocabulary.txt"), 0);
  EXPECT_TRUE(QOL_OS::is_directory(KytSdkFileUtility::kConfigFolder));
}

TEST(Readiness, NeedsAFolderThatItCanUse) {
  const TempRoot root;
  // A file stands where the folder should be.
  ASSERT_EQ(QOL_OS::mkdir_path("C:\\TEMP"), 0);
  // Only the existence of the file matters, so it is closed at once and stays empty.
  close(QOL_OS::open("C:\\TEMP\\kytsdk_cfg", O_WRONLY | O_CREAT));
  EXPECT_EQ(check_readiness("vocabulary.txt"), kConfigFolderUnusable);

  const auto settings = default_config();
  // The file is still in the way, but with the check switched off nothing touches the folder, and
  // the result is 0.
  settings->uic_config_.check_cfg_dir_permissions_ = 0;
  set_config(settings);
  EXPECT_EQ(check_readiness("vocabulary.txt"), 0);
  set_config(default_config());
}

}  // namespace
}  // namespace kyt_sdk_impl
