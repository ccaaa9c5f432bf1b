#include "derivuz/kyt_sdk/base/settings/configuration.h"

#include <gtest/gtest.h>

#include <cstring>

#include "derivuz/kyt_sdk/protocol/commands.h"

namespace kyt_sdk_impl {
namespace {

using namespace KytSdkFramework;

TEST(Configuration, BeginsWithTheDefaults) {
  EXPECT_EQ(get_max_proc_pkg_per_second(), 1000u);
  EXPECT_EQ(get_framework_proc_interval().microsecond_, 5000);
  EXPECT_EQ(get_vocabulary_path(false), "vocabulary.txt");
  EXPECT_EQ(get_vocabulary_path(true), "vocabulary.enc.txt");
  EXPECT_EQ(get_uidc_get_user_profile_cmd(), commands::kProfileRequest);
  EXPECT_TRUE(if_dp_anti_data_merge());
  EXPECT_FALSE(need_output_bill());
}

TEST(Configuration, StaysWholeForWhoeverTookItBeforeAReload) {
  const auto before = config();
  auto next = default_config();
  next->connect_config_.data_proxy_link_cnt_ = 3;
  next->connect_config_.busi_proxy_link_cnt_ = 4;
  set_config(next);
  EXPECT_EQ(before->connect_config_.data_proxy_link_cnt_, 1);
  EXPECT_EQ(get_connect_cnt(20039), 3);
  EXPECT_EQ(get_connect_cnt(20040), 4);
  EXPECT_EQ(get_connect_cnt(5500), 1);
  set_config(default_config());
}

TEST(Configuration, HasNothingBehindTheLastDatabaseFile) {
  auto next = default_config();
  next->config_from_mysql_.cnt_ = 1;
  for (ConfigItem& item : next->config_from_mysql_.config_list_) strcpy(item.name_, "words");
  set_config(next);
  EXPECT_EQ(get_config_from_db_name(0), "words");
  EXPECT_EQ(get_config_from_db_name(1), "");
  EXPECT_EQ(get_config_from_db_name(20), "");
  EXPECT_EQ(get_config_from_db_name(0xFFFFFFFF), "");
  set_config(default_config());
}

}  // namespace
}  // namespace kyt_sdk_impl
