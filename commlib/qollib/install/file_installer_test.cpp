/*
 * Runs FileInstaller on real files in a temporary folder, which the code under test reaches as
 * "C:\\". A test lays out files, installs a new version of "words", and compares both the result
 * and the files that are there afterwards. The table covers the steps and their failures one by
 * one. The tests after it need more around them: another user, a full disk, a symbolic link, or a
 * lock that is held.
 */
#include "commlib/qollib/install/file_installer.h"

#include <gtest/gtest.h>
#include <unistd.h>

#include <filesystem>
#include <future>

#include "commlib/qollib/thread/locks/file_lock.h"
#include "testing/files/folder_files.h"
#include "testing/files/temp_root.h"
#include "testing/process/child_process.h"

namespace QOL_LIB {
namespace {

namespace fs = std::filesystem;
using enum InstallResult;

// The result of write() is ignored on purpose of the tests' checks: install() has to report a
// failed write by itself. The installer is gone on return, so a new file that was not installed
// has been removed before the folder is compared.
InstallResult install(const std::string& content, const FileInstaller::Steps& steps) {
  FileInstaller file("C:\\words");
  file.write(content);
  return file.install(steps);
}

TEST(FileInstaller, ReplacesAFileOnlyWhenEveryStepSucceeds) {
  const Files old = {{"words", "old"}};
  // Here "backup" is a folder with a file in it, so it can't be removed to make room for a new
  // backup.
  const Files blocked = {{"words", "old"}, {"backup/in the way", ""}};
  // Runs in the middle of install(): the new archive must be complete beside the target, and the
  // old one must be gone. If not, the case ends with kNotUnpacked.
  const auto is_alone = [](const std::string& archive) {
    return content_of(archive) == "new" && content_of("C:\\words").empty();
  };
  const auto finds_no_room = [](const std::string&) { return false; };
  const struct {
    const char* behaviour;
    Files before;
    FileInstaller::Steps steps;
    InstallResult result;
    // The folder's files after install(). The lock file stays there, so it is listed too, with no
    // text.
    Files after;
  } kCases[] = {
      {"the first version", {}, {.backup = "C:\\backup"}, kInstalled, {{"words", "new"}}},
      {"the old file becomes the backup, in place of an older one",
       {{"words", "old"}, {"backup", "older"}},
       {.id = id_of("new"), .lock_file = "C:\\lock", .backup = "C:\\backup"},
       kInstalled,
       {{"words", "new"}, {"backup", "old"}, {"lock", ""}}},
      {"an id in capitals",
       old,
       {.id = "22AF645D1859CB5CA6DA0C484F1F37EA"},
       kInstalled,
       {{"words", "new"}}},
      {"the same again",
       {{"words", "new"}},
       {.backup = "C:\\backup"},
       kAlreadyThere,
       {{"words", "new"}}},
      {"another id", old, {.id = id_of("other")}, kWrongId, old},
      {"the id's beginning", old, {.id = id_of("new").substr(0, 1)}, kWrongId, old},
      {"an empty id", old, {.id = ""}, kWrongId, old},
      {"no lock file", old, {.lock_file = "C:\\nowhere\\lock"}, kNotLocked, old},
      {"an archive, which is unpacked once the old one has gone",
       old,
       {.backup = "C:\\backup", .unpack = is_alone},
       kInstalled,
       {{"words", "new"}, {"backup", "old"}}},
      {"an archive that can't be unpacked yet",
       old,
       {.backup = "C:\\backup", .unpack = finds_no_room},
       kNotUnpacked,
       {{"backup", "old"}}},
      {"the same again: the backup stays",
       {{"backup", "old"}},
       {.backup = "C:\\backup", .unpack = finds_no_room},
       kNotUnpacked,
       {{"backup", "old"}}},
      {"an older backup that can't be removed",
       blocked,
       {.backup = "C:\\backup"},
       kBackupNotRemoved,
       blocked},
      {"a folder, which can have no backup",
       {{"words/a", ""}},
       {.backup = "C:\\backup"},
       kBackupNotMade,
       {{"words/a", ""}}},
      {"a backup that may fail",
       blocked,
       {.backup = "C:\\backup", .backup_may_fail = true},
       kInstalled,
       {{"words", "new"}, {"backup/in the way", ""}}},
      {"a folder of that name", {{"words/a", ""}}, {}, kNotRenamed, {{"words/a", ""}}},
  };
  for (const auto& c : kCases) {
    const TempRoot root;
    write_files(root.path(), c.before);
    EXPECT_EQ(install("new", c.steps), c.result) << c.behaviour;
    EXPECT_EQ(files_in(root.path()), c.after) << c.behaviour;
  }
}

TEST(FileInstaller, ReplacesAndKeepsWhatAnotherUserHasPutThere) {
  const TempRoot root;
  // The child process may run as another user, who has to make and rename files in this folder.
  fs::permissions(root.path(), fs::perms::all);
  write_files(root.path(), {{"words", "old"}});
  // A process that has given up root with setuid() can't get it back. In a child process, this
  // doesn't affect the other tests.
  ChildProcess game_server([] {
    constexpr uid_t kNobody = 65534;
    // Without root, the user can't be changed, and the child installs the file as the same user.
    if (getuid() == 0 && setuid(kNobody) != 0) return -1;
    return static_cast<int>(install("new", {.backup = "C:\\backup"}));
  });
  EXPECT_EQ(game_server.wait(), static_cast<int>(kInstalled));
  // The system may refuse a hard link to another user's file. keep_backup() then copies it, and
  // the outcome is the same.
  EXPECT_EQ(files_in(root.path()), (Files{{"words", "new"}, {"backup", "old"}}));
}

TEST(FileInstaller, NoticesAFullDisk) {
  const TempRoot root;
  write_files(root.path(), {{"words", "old"}});
  for (const size_t size : {100, 100000}) {  // noticed at the end of the writing, and during it
    const FullDisk full(10);
    EXPECT_EQ(install(std::string(size, 'x'), {}), kNotWritten);
  }
  // The old file is untouched, because install() finishes writing the new file before it does
  // anything to the target.
  EXPECT_EQ(files_in(root.path()), (Files{{"words", "old"}}));
}

TEST(FileInstaller, MakesAFileOfTheOwnerAloneAndFollowsNoLink) {
  const TempRoot root;
  write_files(root.path(), {{"elsewhere", "old"}});
  fs::create_symlink("elsewhere", root.path() + "/words");
  EXPECT_EQ(install("new", {}), kInstalled);
  EXPECT_EQ(files_in(root.path()), (Files{{"elsewhere", "old"}, {"words", "new"}}));
  // symlink_status() doesn't follow links, so these are the permissions of "words" itself, which
  // is now a file and no link.
  EXPECT_EQ(fs::symlink_status(root.path() + "/words").permissions(), fs::perms(0600));
}

TEST(FileInstaller, WaitsForReadersAndThenLooksAgain) {
  const TempRoot root;
  QOL_File_Lock reader;
  reader.open("C:\\lock", O_CREAT, 0600);
  // A reader's lock keeps out the write lock that install() asks for.
  reader.lock_read();
  auto result =
      std::async(std::launch::async, [] { return install("new", {.lock_file = "C:\\lock"}); });
  // The wait is far shorter than kLockPatience, so install() must still be waiting and can't have
  // given up.
  EXPECT_EQ(result.wait_for(std::chrono::milliseconds(100)), std::future_status::timeout);
  // Plays another process that installs the same text meanwhile. install() compares the ids only
  // once it has the lock, so it finds this file and returns kAlreadyThere. A comparison before the
  // lock would have seen no file.
  write_files(root.path(), {{"words", "new"}});
  reader.unlock();
  EXPECT_EQ(result.get(), kAlreadyThere);
}

}  // namespace
}  // namespace QOL_LIB
