/*
 * Checks, below a temporary root, that the folder and its lock file are made on demand, and which
 * names are accepted. The two name checks differ: get_file_full_name() allows subfolders,
 * is_plain_name() does not.
 */
#include "derivuz/kyt_sdk/base/settings/config_folder.h"

#include <gtest/gtest.h>

#include <filesystem>

#include "commlib/qollib/thread/locks/file_lock.h"
#include "testing/files/temp_root.h"

namespace kyt_sdk_impl {
namespace {

using KytSdkFileUtility::get_file_full_name;

TEST(ConfigFolder, IsMadeForItsFirstFile) {
  const TempRoot root;
  EXPECT_EQ(get_file_full_name("words.txt"), "C:\\TEMP\\kytsdk_cfg\\words.txt");
  EXPECT_TRUE(std::filesystem::is_directory(root.path() + "/TEMP/kytsdk_cfg"));
}

// Otherwise, after one start as root, only root could open the lock, and the games of all other
// users would get no settings and no words.
TEST(ConfigFolder, HasALockForEveryUser) {
  const TempRoot root;
  QOL_File_Lock lock;
  EXPECT_EQ(KytSdkFileUtility::open_lock_file(&lock), 0);
  // All users may read and write. With a usual umask of 022, creating the file with mode 0666
  // alone would leave 0644.
  EXPECT_EQ(std::filesystem::status(root.path() + "/TEMP/kytsdk_cfg/.cfg.lock").permissions(),
            std::filesystem::perms(0666));
}

TEST(ConfigFolder, HoldsOnlyNamesThatStayInside) {
  const TempRoot root;
  // Dots matter only as a whole component "..", and "/a" is appended to the folder's name, so it
  // stays below it.
  for (const char* inside : {"a/b.txt", "a..b", "..txt", "/a"}) {
    EXPECT_NE(get_file_full_name(inside), "") << inside;
  }
  // The last name, "a/..", would end in the folder itself, but any ".." component is refused.
  for (const char* outside : {"", "..", "../a", "..\\a", "a\\..\\..\\b", "/../a", "a/.."}) {
    EXPECT_EQ(get_file_full_name(outside), "") << outside;
  }
}

TEST(ConfigFolder, TakesOnlyPlainNamesFromOutside) {
  for (const char* plain : {"vocabulary.txt", "a..b", "cfg.lock.txt", "词库"}) {
    EXPECT_TRUE(KytSdkFileUtility::is_plain_name(plain)) << plain;
  }
  for (const char* odd :
       {"", "..", ".cfg.lock", "cfg.lock", "/a", "a/b", "a\\b", "a\nb", "a\x7F"}) {
    EXPECT_FALSE(KytSdkFileUtility::is_plain_name(odd)) << odd;
  }
}

}  // namespace
}  // namespace kyt_sdk_impl
