/*
 * Checks that the old text stays until commit(), that rights and links survive it, and that no
 * unfinished file is left behind. The fsync() and rename() defined here stand in for the C
 * library's, so that a test can count the waits for the disk and act out a mount. The fixture
 * gives each test a folder of its own, whose files are counted to find leftovers.
 */
#include "commlib/qollib/os/file/file_replacement.h"

#include <fcntl.h>
#include <gtest/gtest.h>
#include <sys/syscall.h>
#include <unistd.h>

#include <cerrno>
#include <filesystem>
#include <fstream>
#include <iterator>
#include <new>

#include "testing/files/temp_root.h"
#include "testing/process/allocations.h"
#include "testing/process/child_process.h"

namespace {
// Counts for the whole process, so a test must set it to 0 before it looks.
int syncs = 0;
bool is_mount = false;
}  // namespace

// The library calls these functions in place of the C library's.
int fsync(int file) {
  ++syncs;
  // Goes straight to the kernel, since a call of fsync() would end up here again.
  return static_cast<int>(syscall(SYS_fsync, file));
}
int rename(const char* from, const char* to) {
  if (!is_mount) return static_cast<int>(syscall(SYS_renameat2, AT_FDCWD, from, AT_FDCWD, to, 0));
  // The kernel refuses to rename onto a mount point with this error, and commit() then writes into
  // the target instead.
  errno = EBUSY;
  return -1;
}

namespace {

namespace fs = std::filesystem;

class Replacing : public testing::Test {
 protected:
  std::string text() const {
    std::ifstream stream(file_);
    return {std::istreambuf_iterator<char>(stream), {}};
  }
  // Also counts hidden names such as .unfinished-*, but doesn't look into folders below.
  size_t files() const { return std::distance(fs::directory_iterator(folder_), {}); }

  // The order matters: members are initialised as they are declared, and each path is built from
  // the member before it.
  const TempRoot root_;
  const fs::path folder_ = root_.path();
  const fs::path file_ = folder_ / "settings.xml";
};

TEST_F(Replacing, ShowsTheNewTextOnlyWhenItIsWhole) {
  std::ofstream(file_) << "old";
  QOL_OS::FileReplacement replacement(file_.c_str());
  fputs("new", replacement.stream());
  // Without this, "new" might still be in the stream's buffer, and finding the old text would
  // prove little.
  fflush(replacement.stream());
  EXPECT_EQ(text(), "old");
  EXPECT_TRUE(replacement.commit());
  EXPECT_EQ(text(), "new");
  EXPECT_EQ(files(), 1u);
}

TEST_F(Replacing, TakesNothingThatTheGamePrintsToAClosedOutput) {
  const int output = dup(STDOUT_FILENO);
  // A new handle gets the lowest free number, which may now be that of the output. Whatever the
  // game prints would then land in the new file.
  close(STDOUT_FILENO);
  QOL_OS::FileReplacement replacement(file_.c_str());
  fputs("new", replacement.stream());
  EXPECT_EQ(write(STDOUT_FILENO, "Ann", 3), -1);
  EXPECT_TRUE(replacement.commit());
  dup2(output, STDOUT_FILENO);
  close(output);
  EXPECT_EQ(text(), "new");
}

TEST_F(Replacing, LeavesNothingBehindWithoutACommit) {
  std::ofstream(file_) << "old";
  // The unnamed object lives until the end of this statement: fputs() still has a stream, and then
  // the destructor closes it and removes the file.
  fputs("half", QOL_OS::FileReplacement(file_.c_str()).stream());
  EXPECT_EQ(text(), "old");
  EXPECT_EQ(files(), 1u);
}

TEST_F(Replacing, KeepsRightsAndLinks) {
  std::ofstream(folder_ / "real.xml") << "old";
  // These rights differ from the 0600 of mkostemp(), so they can only come from the old file.
  fs::permissions(folder_ / "real.xml", fs::perms(0640));
  fs::create_symlink("real.xml", file_);
  QOL_OS::FileReplacement replacement(file_.c_str());
  fputs("new", replacement.stream());
  EXPECT_TRUE(replacement.commit());
  EXPECT_TRUE(fs::is_symlink(file_));
  EXPECT_EQ(text(), "new");
  EXPECT_EQ(fs::status(file_).permissions(), fs::perms(0640));
}

// An administrator has made the file, and lets the game server change it.
TEST_F(Replacing, LeavesOtherUsersTheirRightsToAFileOfAnotherUser) {
  std::ofstream(file_) << "old";
  // The other user must be able to make a file in this folder and rename it there.
  fs::permissions(folder_, fs::perms::all);
  fs::permissions(file_, fs::perms(0666));
  ChildProcess game_server([&] {
    constexpr uid_t kNobody = 65534;
    if (geteuid() == 0 && setuid(kNobody) != 0) return 1;
    QOL_OS::FileReplacement replacement(file_.c_str());
    fputs("new", replacement.stream());
    return replacement.commit() ? 0 : 1;
  });
  EXPECT_EQ(game_server.wait(), 0);
  EXPECT_EQ(text(), "new");
  // The new file now belongs to the game server's user. With the 0600 of mkostemp(), other users
  // would be shut out.
  EXPECT_EQ(fs::status(file_).permissions(), fs::perms(0666));
}

TEST_F(Replacing, WaitsForTheDiskUnlessTheTextIsSoonWrittenAgain) {
  using enum QOL_OS::FileReplacement::Manner;
  // The file doesn't exist in the first round, so kAsSameFile also has to cope with nothing to
  // inherit.
  for (const auto& [manner, waits] : {std::pair{kAsSameFile, 1},
                                      {kAsNewFile, 1},
                                      {kAsPublicFile, 1},
                                      {kAsPublicFileUnsynced, 0}}) {
    syncs = 0;
    QOL_OS::FileReplacement replacement(file_.c_str(), manner);
    fputs("new", replacement.stream());
    EXPECT_TRUE(replacement.commit());
    EXPECT_EQ(syncs, waits) << manner;
    EXPECT_EQ(text(), "new");
  }
}

TEST_F(Replacing, WritesIntoAFileThatIsAMountOfItsOwn) {
  const auto replace_by = [&](const std::string& text) {
    QOL_OS::FileReplacement replacement(file_.c_str());
    fputs(text.c_str(), replacement.stream());
    // Set only around commit(), so that later renames in this process work again.
    is_mount = true;
    EXPECT_TRUE(replacement.commit());
    is_mount = false;
  };
  std::ofstream(file_) << "old";
  const std::string long_text(10000, 'x');
  // 10000 bytes take three pieces: 4096, 4096 and 1808. "short" then has to cut the file from
  // 10000 to 5 bytes. The empty text skips fallocate(), which refuses a length of 0.
  for (const std::string& next : {long_text, std::string("short"), std::string()}) {
    replace_by(next);
    EXPECT_EQ(text(), next);
    // commit() leaves the unfinished file in place after writing into a mount, and the destructor
    // removes it when replace_by() returns.
    EXPECT_EQ(files(), 1u);
  }
}

TEST_F(Replacing, SweepsUpWhatWasAbandonedLongAgo) {
  fs::create_directory(folder_ / "inner");
  QOL_OS::FileReplacement abandoned((folder_ / "inner" / "file").c_str());
  QOL_OS::FileReplacement busy(file_.c_str());
  std::ofstream(file_) << "old";
  // Two hours are past the sweep's limit of 3600 seconds. Of the three files, only the abandoned
  // one is both old and named as unfinished: the busy one is new, and settings.xml has another
  // name.
  const auto long_ago = fs::file_time_type::clock::now() - std::chrono::hours(2);
  fs::last_write_time(abandoned.new_file(), long_ago);
  fs::last_write_time(file_, long_ago);

  QOL_OS::FileReplacement::remove_leftovers(folder_.c_str());
  EXPECT_TRUE(fs::is_empty(folder_ / "inner"));
  EXPECT_EQ(text(), "old");
  EXPECT_TRUE(busy.commit());
}

// The sweep may throw. But it must not end the process, as an exception in a noexcept function
// does.
TEST_F(Replacing, SurvivesSweepingUpWithoutMemory) {
  fs::create_directory(folder_ / "inner");
  bool was_short = true;
  for (int failing = 1; was_short; ++failing) {
    fail_allocation(failing);
    try {
      // native_path() builds a string and may throw, whereas nftw() reports a shortage by its
      // result, which the sweep ignores.
      QOL_OS::FileReplacement::remove_leftovers(folder_.native());
    } catch (const std::bad_alloc&) {
    }
    was_short = fail_allocation(0) == 0;
  }
}

TEST_F(Replacing, ReportsAFullDevice) {
  QOL_OS::FileReplacement full("/dev/full");
  // This only fills the stream's buffer. The device refuses the text at the fflush() in finish().
  fputs("text", full.stream());
  EXPECT_FALSE(full.commit());
  EXPECT_TRUE(fs::exists("/dev/full"));
}

TEST_F(Replacing, NeedsAFolderThatExists) {
  QOL_OS::FileReplacement nowhere((folder_ / "none" / "file").c_str());
  EXPECT_EQ(nowhere.stream(), nullptr);
  // Without a stream, finish() returns false, so commit() never gets to the rename.
  EXPECT_FALSE(nowhere.commit());
}

}  // namespace
