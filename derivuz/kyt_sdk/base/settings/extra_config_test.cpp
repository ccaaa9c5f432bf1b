#include "derivuz/kyt_sdk/base/settings/extra_config.h"

#include <gtest/gtest.h>

#include <cstdio>
#include <fstream>

#include "testing/files/temp_root.h"
#include "testing/log_lines.h"

namespace kyt_sdk_impl {
namespace {

using namespace KytSdkFramework;

TEST(ExtraConfig, TakesTheFirstOfEachKeyAndSkipsWrongLines) {
  const TempRoot root;
  std::ofstream(root.path() + "/kytsdk_extra_info.txt")
      << "\ufeffa=1\n  b = 2 \r\n=x\nc=\nd\na=3\nlong=" << std::string(300, 'x') << "\nurl=x=y";
  const LogLines log(QOL_LIB::kLogError);
  load_extra_cfg();
  EXPECT_EQ(log.lines().size(), 3u);

  EXPECT_EQ(get_extra_cfg_value("a"), "1");
  EXPECT_EQ(get_extra_cfg_value("b"), "2");
  EXPECT_EQ(get_extra_cfg_value("c"), "");
  EXPECT_EQ(get_extra_cfg_value("d"), "");
  EXPECT_EQ(get_extra_cfg_value("long").size(), 300u);
  EXPECT_EQ(get_extra_cfg_value("url"), "x=y");

  std::remove((root.path() + "/kytsdk_extra_info.txt").c_str());
  load_extra_cfg();
  EXPECT_EQ(get_extra_cfg_value("a"), "") << "a start that failed is repeated without the file";
}

}  // namespace
}  // namespace kyt_sdk_impl
