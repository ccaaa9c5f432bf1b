/*
 * Checks the folder functions on the disk: splitting paths, making and removing folders, and
 * listing them. A TempRoot comes first in each test that touches the disk, so that C:\a lies below
 * a root of the test's own and not in the user's home.
 */
#include "commlib/qollib/os/file/directory.h"

#include <gtest/gtest.h>
#include <string.h>

#include <future>
#include <set>
#include <string>

#include "commlib/qollib/os/file/file.h"
#include "testing/files/temp_root.h"

namespace {

TEST(PathParts, SplitAtTheLaterOfBothSeparators) {
  struct Case {
    const char *path, *folder, *name;
  };
  // The folder keeps its separator, so folder and name joined give the path again, except where
  // "./" stands in for a missing folder.
  for (const Case& c : {Case{"dir\\sub/file.txt", "dir\\sub/", "file.txt"},
                        Case{"dir/sub\\file.txt", "dir/sub\\", "file.txt"},
                        Case{"file.txt", "./", "file.txt"}, Case{"C:\\a\\", "C:\\a\\", ""}}) {
    EXPECT_EQ(QOL_OS::dirname(c.path), c.folder);
    EXPECT_EQ(QOL_OS::basename(c.path), c.name);
  }
}

TEST(Directories, MkdirPathMakesEveryFolderForItsOwnerAlone) {
  const TempRoot root;
  EXPECT_EQ(QOL_OS::mkdir_path("C:\\a\\b\\c\\"), 0);
  EXPECT_EQ(QOL_OS::mkdir_path("C:\\a\\b\\c"), 0) << "it stands already";
  for (const char* path : {"C:\\a", "C:\\a\\b", "C:\\a\\b\\c"}) {
    struct stat status;
    ASSERT_EQ(QOL_OS::stat(path, &status), 0);
    // The mask drops the file type, which st_mode also holds. A usual umask such as 022 takes
    // nothing from 0700.
    EXPECT_EQ(status.st_mode & 0777, 0700u) << path;
  }
  // A file now has the name, so it can neither pass for an existing folder nor get a folder below
  // it.
  QOL_OS::close(QOL_OS::open("C:\\file", O_CREAT | O_WRONLY));
  EXPECT_EQ(QOL_OS::mkdir_path("C:\\file"), -1);
  EXPECT_EQ(QOL_OS::mkdir_path("C:\\file\\a"), -1);

  EXPECT_EQ(QOL_OS::rmdir("C:\\a"), -1) << "it is not empty";
  EXPECT_EQ(QOL_OS::remove_all("C:\\a"), 0);
  EXPECT_FALSE(QOL_OS::is_directory("C:\\a"));
}

TEST(Directories, TwoThreadsCanRemoveTheSameFolder) {
  const TempRoot root;
  for (int round = 0; round < 20; ++round) {
    for (int i = 0; i < 100; ++i) QOL_OS::mkdir_path("C:\\a\\" + std::to_string(i) + "\\b");
    // Each thread looks right after its own call: a 0 while the other one is still deleting would
    // come too early.
    const auto remove = [] {
      const int result = QOL_OS::remove_all("C:\\a");
      return result == 0 && !QOL_OS::is_directory("C:\\a");
    };
    // Without std::launch::async, the call could be put off until get(), and the two would run one
    // after the other.
    auto other = std::async(std::launch::async, remove);
    EXPECT_TRUE(remove());
    EXPECT_TRUE(other.get());
  }
}

TEST(Directories, CopiedEntriesOutliveTheListing) {
  const TempRoot root;
  const std::string longest(255, 'n');
  QOL_OS::mkdir_path("C:\\a\\" + longest);
  QOL_OS::QOL_DIR* folder = QOL_OS::opendir("C:\\a");
  ASSERT_NE(folder, nullptr);

  QOL_OS::QOL_dirent entries[3], behind_the_last, *result;
  for (QOL_OS::QOL_dirent& entry : entries) {
    EXPECT_EQ(QOL_OS::readdir_r(folder, &entry, &result), 0);
    ASSERT_EQ(result, &entry);
  }
  EXPECT_EQ(QOL_OS::readdir_r(folder, &behind_the_last, &result), 0);
  EXPECT_EQ(result, nullptr);
  QOL_OS::closedir(folder);

  std::set<std::string> names;
  // The names are read after closedir(), so an entry that pointed into the handle's buffer would
  // fail here. The set is needed because a folder has no fixed order.
  for (const QOL_OS::QOL_dirent& entry : entries) names.insert(entry.d_name);
  EXPECT_EQ(names, (std::set<std::string>{".", "..", longest}));
}

TEST(Directories, ScandirListsWhatTheFilterTakes) {
  const TempRoot root;
  for (const char* path : {"C:\\b", "C:\\a"}) QOL_OS::mkdir(path);
  const auto no_dots = [](const QOL_OS::QOL_dirent* entry) { return int{entry->d_name[0] != '.'}; };
  QOL_OS::QOL_dirent** list = nullptr;

  // The folder holds only "." and "..", which the filter refuses. So there is no list to free.
  EXPECT_EQ(QOL_OS::scandir("C:\\a", &list, no_dots, nullptr), 0);
  EXPECT_EQ(list, nullptr);
  EXPECT_EQ(QOL_OS::scandir("C:\\none", &list, nullptr, nullptr), -1);

  const int count = QOL_OS::scandir("C:\\", &list, no_dots, alphasort);
  ASSERT_EQ(count, 2);
  EXPECT_STREQ(list[0]->d_name, "a");
  EXPECT_STREQ(list[1]->d_name, "b");
  QOL_OS::free_scandir(count, list);
}

}  // namespace
