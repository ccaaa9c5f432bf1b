#include "derivuz/kyt_sdk/base/settings/local_config.h"

#include <gtest/gtest.h>

#include <filesystem>
#include <fstream>

#include "testing/files/temp_root.h"
#include "testing/log_lines.h"

namespace kyt_sdk_impl {
namespace {

using namespace KytSdkFramework;

// During these tests, the working folder of the process is a temporary one.
class LocalConfigFile : public testing::Test {
 protected:
  LocalConfigFile() { std::filesystem::current_path(root_.path()); }
  ~LocalConfigFile() override { std::filesystem::current_path(before_); }

  void write(const std::string& content) {
    std::ofstream("new") << "<LocalConfig>" << content << "</LocalConfig>";
    std::filesystem::rename("new", "kyt_sdk_local_conf.xml");
  }

  const std::filesystem::path before_ = std::filesystem::current_path();
  TempRoot root_;
};

constexpr char kGame[] = "<game_id_>7</game_id_>";
constexpr char kDomain[] = "<data_proxy_domain_>proxy.test</data_proxy_domain_>";
constexpr char kOpen[] = "<is_open_hot_update_>1</is_open_hot_update_>";
constexpr char kToken[] = "<auth_token_>secret-token</auth_token_>";

TEST_F(LocalConfigFile, OverridesWhenItNamesAGameAndAProxy) {
  check_and_init_by_local_config();
  EXPECT_FALSE(is_local_config_valid());
  write(kGame);
  check_and_init_by_local_config();
  EXPECT_FALSE(is_local_config_valid());
  write(std::string(kGame) + kDomain);
  check_and_init_by_local_config();
  EXPECT_TRUE(is_local_config_valid());
  EXPECT_EQ(get_local_config().game_id_, 7u);
}

TEST_F(LocalConfigFile, TakesEffectAtOnceWhenItSaysSo) {
  write(std::string(kOpen) + kGame + kDomain);
  check_and_init_by_local_config();
  EXPECT_FALSE(is_need_hot_update_sdk_key_param_by_local_config()) << "read at start";

  struct Case {
    std::string content;
    bool update;
  };
  const Case cases[] = {
      {std::string(kOpen) + kGame + kDomain + kToken, true},
      {std::string(kGame) + kDomain, false},
      {std::string(kOpen) + kGame, false},
      {std::string(kOpen) + kDomain, false},
      {std::string(kOpen) + kGame + kDomain + "<", false},
  };
  for (const Case& c : cases) {
    write(c.content);
    EXPECT_EQ(is_need_hot_update_sdk_key_param_by_local_config(), c.update) << c.content;
    EXPECT_FALSE(is_need_hot_update_sdk_key_param_by_local_config()) << "a second time";
  }
}

TEST_F(LocalConfigFile, KeepsItsTokenOutOfTheLog) {
  const LogLines log;
  write(std::string(kOpen) + kGame + kDomain + kToken);
  EXPECT_TRUE(is_need_hot_update_sdk_key_param_by_local_config());
  ASSERT_EQ(log.lines().size(), 1u);
  const std::string line = log.lines().front();
  EXPECT_NE(line.find("auth_token_=se***,"), line.npos) << line;
  EXPECT_EQ(line.find("secret-token"), line.npos) << line;
}

}  // namespace
}  // namespace kyt_sdk_impl
