// Which backend the library takes, and which host names it gives the proxies.
#include "derivuz/kyt_sdk/link/address/environment.h"

#include <gtest/gtest.h>

#include <cstdlib>
#include <fstream>
#include <optional>
#include <string>

#include "derivuz/kyt_sdk/base/process/guarded.h"
#include "derivuz/kyt_sdk/base/settings/configuration.h"
#include "testing/files/temp_root.h"
#include "testing/process/allocations.h"

namespace kyt_sdk_impl {
namespace {

// In these tests, the local file lies in the drive root, and the variable is set by the test alone.
class EnvironmentChoice : public testing::Test {
 protected:
  EnvironmentChoice() {
    unsetenv("kytsdk_env_type");
    const auto settings = default_config();
    snprintf(settings->base_config_.local_cfg_file_path_,
             sizeof(settings->base_config_.local_cfg_file_path_), "C:\\");
    set_config(settings);
  }
  ~EnvironmentChoice() override {
    unsetenv("kytsdk_env_type");
    set_config(default_config());
  }

  const TempRoot root_;
  const std::string local_file_ = root_.path() + "/kyt_sdk_local_conf.xml";
};

TEST_F(EnvironmentChoice, AsksTheGameThenTheVariableThenTheLocalFile) {
  const struct {
    uint32_t game;
    const char* variable;
    std::optional<int> file;
    uint32_t environment;
    uint32_t config_type;
  } kCases[] = {
      {0, nullptr, {}, 1001, 1001},  // nobody chooses: production
      {0, nullptr, 1001, 1001, 1001}, {0, nullptr, 1, 101, 1},
      {0, nullptr, 5, 101, 101},      {0, "PRODUCTION", 1, 1001, 1001},
      {0, "TESTING", {}, 101, 1},     {0, "STAGE", {}, 101, 101},
      {0, "", {}, 101, 101},          {101, "PRODUCT", 1001, 101, 101},
      {7, nullptr, {}, 7, 7},
  };
  for (const auto& row : kCases) {
    SCOPED_TRACE(&row - kCases);
    row.variable ? setenv("kytsdk_env_type", row.variable, 1) : unsetenv("kytsdk_env_type");
    remove(local_file_.c_str());
    if (row.file) {
      std::ofstream(local_file_) << "<LocalConfig><environment_type_>" << *row.file
                                 << "</environment_type_></LocalConfig>";
    }
    KytSdkEnvironmentControler controler;
    controler.set_environment_type(row.game);
    controler.detect_environment_type();
    EXPECT_EQ(controler.environment_type(), row.environment);
    EXPECT_EQ(controler.config_type(), row.config_type);
  }
}

TEST_F(EnvironmentChoice, DoesNotFallBackToProductionWhenMemoryIsShort) {
  std::ofstream(local_file_)
      << "<LocalConfig><environment_type_>1</environment_type_></LocalConfig>";
  bool was_short = true;
  for (int n = 1; was_short; ++n) {
    KytSdkEnvironmentControler controler;
    fail_allocation(n);
    const bool detected = guarded([&] { controler.detect_environment_type(); });
    was_short = fail_allocation(0) == 0;
    EXPECT_TRUE(!detected || controler.environment_type() == kTestEnvironment) << n;
  }
}

TEST(ProxyNames, AreTheGamesOwnWhenItGivesBothOfAPair) {
  const char* const null = nullptr;
  KytSdkEnvironmentControler without_names;
  without_names.set_network_type(kOtherNetwork);
  const std::string data = without_names.get_proxy_domain(kDataProxy);
  const std::string busi = without_names.get_proxy_domain(kBusiProxy);
  const struct {
    const char* behaviour;
    ProxyDomains domains;
    uint32_t environment;
    bool customized;
    std::string data;
    std::string busi;
  } kCases[] = {
      {"both", {"d", "b", null, null}, 1001, true, "d", "b"},
      {"none for the test environment", {"d", "b", null, null}, 101, true, "", ""},
      {"both for the test environment", {"d", "b", "td", "tb"}, 101, true, "td", "tb"},
      {"an empty name is a name", {"d", "", null, null}, 1001, true, "d", ""},
      {"half a pair", {"d", null, null, null}, 1001, false, data, busi},
  };
  for (const auto& row : kCases) {
    SCOPED_TRACE(row.behaviour);
    KytSdkEnvironmentControler controler;
    controler.set_environment_type(row.environment);
    controler.detect_environment_type();
    controler.save_customized_domain_if_need(&row.domains, 1);
    EXPECT_EQ(controler.has_customized_domains(), row.customized);
    EXPECT_EQ(controler.get_proxy_domain(kDataProxy), row.data);
    EXPECT_EQ(controler.get_proxy_domain(kBusiProxy), row.busi);
    EXPECT_EQ(controler.is_busi_proxy_used(), !row.busi.empty());
  }
}

TEST(ProxyNames, ChangeWhileTheLibraryRuns) {
  KytSdkEnvironmentControler controler;
  const ProxyDomains first{"d1", "b1", "td1", "tb1"}, second{"d2", "b2", "td2", "tb2"};
  controler.save_customized_domain_if_need(&first, 0);
  controler.set_customized_domain_and_network(second, 1);
  controler.switch_environment_type(kTestEnvironment);
  EXPECT_EQ(controler.get_proxy_domain(kDataProxy), "td2");
  EXPECT_EQ(controler.config_type(), kTestEnvironment);
  EXPECT_EQ(controler.network_type(), kOtherNetwork);
  controler.set_customized_domain_and_network(first, 2);
  EXPECT_EQ(controler.get_proxy_domain(kDataProxy), "td1");
  EXPECT_EQ(controler.network_type(), kOtherNetwork);
}

TEST(ProxyNames, DependOnTheNetworkThatTheGameNames) {
  const ProxyDomains names{"d", "b", nullptr, nullptr};
  const uint32_t networks[][2] = {{0, 0}, {1, 1}, {2, 1}, {7, 0}};
  for (const auto& [given, in_force] : networks) {
    KytSdkEnvironmentControler controler;
    controler.save_customized_domain_if_need(&names, given);
    EXPECT_EQ(controler.network_type(), in_force) << given;
  }
}

TEST(ProxyNames, DependOnTheRegion) {
  using Controler = KytSdkEnvironmentControler;
  ASSERT_TRUE(Controler::find_domain_by_region(101, 1));
  EXPECT_EQ(Controler::find_domain_by_region(101, 1)->network_type, kDataCentreNetwork);
  EXPECT_EQ(Controler::find_domain_by_region(101, 1000)->network_type, kOtherNetwork);
  EXPECT_EQ(Controler::find_domain_by_region(102, 1), Controler::find_domain_by_region(200, 1000));
  EXPECT_NE(Controler::find_domain_by_region(102, 1), Controler::find_domain_by_region(300, 1));
  EXPECT_FALSE(Controler::find_domain_by_region(500, 1));
}

}  // namespace
}  // namespace kyt_sdk_impl
