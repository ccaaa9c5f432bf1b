#include "derivuz/kyt_sdk/base/settings/key_file.h"

#include <gtest/gtest.h>

#include <fstream>
#include <system_error>

#include "testing/files/temp_root.h"
#include "testing/log_lines.h"
#include "testing/process/few_descriptors.h"

namespace {

using kyt_sdk_impl::read_key;

TEST(KeyFile, GivesAKeyByItsName) {
  TempRoot root;
  const LogLines log;
  EXPECT_EQ(read_key("first"), "");
  EXPECT_TRUE(log.lines().empty()) << "most games have no key file";
  std::ofstream(root.path() + "/kytsdk_keys.txt") << "# first comment\n"
                                                     "first_of_all no\n"
                                                     "first a key\r\n"
                                                     "last #!1";
  EXPECT_EQ(read_key("first"), "a key");
  EXPECT_EQ(read_key("last"), "#!1");
  EXPECT_EQ(read_key("firs"), "");

  std::ofstream(root.path() + "/kytsdk_keys.txt") << "\ufefffirst another key\n";
  EXPECT_EQ(read_key("first"), "another key") << "behind a byte order mark";
}

// Otherwise a reload at that moment would lose all keys.
TEST(KeyFile, IsNotTakenForEmptyWhileDescriptorsAreShort) {
  TempRoot root;
  std::ofstream(root.path() + "/kytsdk_keys.txt") << "first a key\n";
  const FewDescriptors few(0);
  EXPECT_THROW(read_key("first"), std::system_error);
}

}  // namespace
