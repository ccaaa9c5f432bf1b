#include "derivuz/kyt_sdk/base/settings/config_folder.h"

#include <gtest/gtest.h>

#include <filesystem>

#include "testing/files/temp_root.h"

namespace kyt_sdk_impl {
namespace {

using KytSdkFileUtility::get_file_full_name;

TEST(ConfigFolder, IsMadeForItsFirstFile) {
  const TempRoot root;
  EXPECT_EQ(get_file_full_name("words.txt"), "C:\\TEMP\\kytsdk_cfg\\words.txt");
  EXPECT_TRUE(std::filesystem::is_directory(root.path() + "/TEMP/kytsdk_cfg"));
}

TEST(ConfigFolder, HoldsOnlyNamesThatStayInside) {
  const TempRoot root;
  for (const char* inside : {"a/b.txt", "a..b", "..txt", "/a"}) {
    EXPECT_NE(get_file_full_name(inside), "") << inside;
  }
  for (const char* outside : {"", "..", "../a", "..\\a", "a\\..\\..\\b", "/../a", "a/.."}) {
    EXPECT_EQ(get_file_full_name(outside), "") << outside;
  }
}

TEST(ConfigFolder, TakesOnlyPlainNamesFromOutside) {
  for (const char* plain : {"vocabulary.txt", "a..b", "cfg.lock.txt", "词库"}) {
    EXPECT_TRUE(KytSdkFileUtility::is_plain_name(plain)) << plain;
  }
  for (const char* odd : {"", "..", ".cfg.lock", "cfg.lock", "/a", "a/b", "a\\b", "a\nb"}) {
    EXPECT_FALSE(KytSdkFileUtility::is_plain_name(odd)) << odd;
  }
}

}  // namespace
}  // namespace kyt_sdk_impl
