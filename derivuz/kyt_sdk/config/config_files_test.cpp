// Loads and saves the library's two settings files, also when they are damaged and when the disk is
// full.
#include <gtest/gtest.h>

#include <cstring>
#include <filesystem>
#include <fstream>
#include <iterator>
#include <memory>
#include <string>

#include "commlib/ksb/runtime/result.h"
#include "derivuz/kyt_sdk/config/kyt_sdk_conf.ksb.h"
#include "derivuz/kyt_sdk/config/kyt_sdk_local_conf.ksb.h"
#include "testing/files/folder_files.h"
#include "testing/files/temp_root.h"

namespace {

using ksb::kXmlAttributes;
using ksb::kXmlElements;

constexpr char kPath[] = "C:\\settings.xml";  // the library's name for ConfigFiles::file_

template <class R>
std::unique_ptr<R> with_defaults() {
  auto record = std::make_unique<R>();
  record->construct();
  return record;
}

// Compares padding and the bytes behind a string's end too, so records whose fields are all equal
// can still differ.
template <class R>
bool same(const std::unique_ptr<R>& a, const std::unique_ptr<R>& b) {
  return memcmp(a.get(), b.get(), sizeof(R)) == 0;
}

// strncpy() fills the rest of the array with zeros, which same() relies on. A value of N or more
// characters would get no terminator.
template <size_t N>
void set(char (&text)[N], const char* value) {
  strncpy(text, value, N);
}

class ConfigFiles : public testing::Test {
 protected:
  // The stream is a temporary, so the file is closed and complete when this statement ends.
  void write(const std::string& text) { std::ofstream(file_) << text; }
  std::string text() const { return content_of(file_); }
  // Counts what lies in the folder, so a file that a failed save left there shows.
  size_t files() const {
    return std::distance(std::filesystem::directory_iterator(root_.path()), {});
  }

  // Has to stand before file_, which is built from its path: members are initialised in the order
  // of their declaration.
  const TempRoot root_;
  const std::string file_ = root_.path() + "/settings.xml";
};

TEST_F(ConfigFiles, FillWhatTheyLeaveOutWithDefaults) {
  // Blanks around a text don't belong to the value, an empty element keeps its defaults, and an
  // unknown one is passed over.
  write(R"(<?xml version="1.0" encoding="UTF-8"?>
<!-- our settings -->
<Config>
  <connect_config_>
    <data_proxy_link_cnt_>4</data_proxy_link_cnt_>
  </connect_config_>
  <log_config_>
    <log_path_> /var/log/game </log_path_>
    <log_level_>2</log_level_>
  </log_config_>
  <so_config_>
    <so_list_> <is_use_>1</is_use_> <name_>uic</name_> </so_list_>
    <so_list_> <dll_file_name_>other.dll</dll_file_name_> </so_list_>
  </so_config_>
  <uic_config_/>
  <added_by_a_later_version_>1</added_by_a_later_version_>
</Config>
)");
  auto expected = with_defaults<Config>();
  expected->connect_config_.data_proxy_link_cnt_ = 4;
  expected->log_config_.log_level_ = 2;
  set(expected->log_config_.log_path_, "/var/log/game");
  // The file gives no cnt_: the two so_list_ elements make it 2.
  expected->so_config_.cnt_ = 2;
  expected->so_config_.so_list_[0].is_use_ = 1;
  set(expected->so_config_.so_list_[0].name_, "uic");
  set(expected->so_config_.so_list_[1].dll_file_name_, "other.dll");

  const auto config = with_defaults<Config>();
  ASSERT_EQ(config->load_from_file(kPath), 0);
  EXPECT_TRUE(same(config, expected));
}

TEST_F(ConfigFiles, NameAGameATokenAndAProxy) {
  write(R"(<LocalConfig>
  <game_id_>9001</game_id_>
  <auth_token_>fifteen letters</auth_token_>
  <data_proxy_domain_>data.example.com</data_proxy_domain_>
</LocalConfig>)");
  // construct() isn't called here, yet the last three fields checked, which the file doesn't name,
  // are expected to have their defaults.
  const auto config = std::make_unique<LocalConfig>();
  ASSERT_EQ(config->load_from_file(kPath), 0);
  EXPECT_EQ(config->game_id_, 9001u);
  EXPECT_STREQ(config->auth_token_, "fifteen letters");
  EXPECT_STREQ(config->data_proxy_domain_, "data.example.com");
  EXPECT_EQ(config->network_type_, 1);
  EXPECT_EQ(config->environment_type_, 1001);
  EXPECT_EQ(config->is_open_hot_update_, 0);
}

TEST_F(ConfigFiles, LoadAgainAsTheyWereSaved) {
  const auto sent = with_defaults<Config>();
  // The record gets a number above the signed range, a negative one, and characters that XML has
  // to escape.
  sent->base_config_.proc_call_min_interval_ = UINT64_MAX;
  sent->log_config_.bill_output_ = -1;
  set(sent->log_config_.log_path_, "C:\\logs & <bills>");
  sent->uic_config_.local_engine_cfg_.engine_list_[0].word_type_cnt_ = 1;
  sent->uic_config_.local_engine_cfg_.engine_list_[0].word_type_list_[0] = 7;
  // Each mode loads into a new record, so a value that the file lost can't remain from the pass
  // before.
  for (const int32_t mode : {kXmlElements, kXmlAttributes}) {
    ASSERT_EQ(sent->save_to_file(kPath, mode), 0);
    const auto received = with_defaults<Config>();
    ASSERT_EQ(received->load_from_file(kPath, mode), 0);
    EXPECT_TRUE(same(received, sent)) << "mode " << mode;
  }
}

TEST_F(ConfigFiles, ChangeNothingWhenTheyAreBroken) {
  const struct {
    const char* text;
    int32_t result;
  } kCases[] = {
      {"<Config><log_config_><log_level_>1</log_level_>", ksb::kNotXml},
      {"<LocalConfig/>", ksb::kNoElement},
      {"<Config><log_config_><log_level_>1</log_level_><log_mode_>one</log_mode_></log_config_>"
       "</Config>",
       ksb::kNameNotNumber},
      {"<Config><log_config_><log_level_>1</log_level_></log_config_>"
       "<config_from_mysql_><cnt_>21</cnt_></config_from_mysql_></Config>",
       ksb::kCountTooLarge},
  };
  const auto config = with_defaults<Config>();
  // Three of the files give the level 1 before their fault. The 6 would be gone if a load filled
  // the record as it read.
  config->log_config_.log_level_ = 6;
  const auto before = std::make_unique<Config>(*config);
  for (const auto& [text, result] : kCases) {
    write(text);
    EXPECT_EQ(config->load_from_file(kPath), result) << text;
    EXPECT_TRUE(same(config, before)) << text;
  }
  EXPECT_EQ(config->load_from_file("/no/such/file"), ksb::kCannotRead);
}

TEST_F(ConfigFiles, StayWholeOnAFullDisk) {
  const auto config = with_defaults<Config>();
  ASSERT_EQ(config->save_to_file(kPath), 0);
  const std::string before = text();
  // Makes the new text differ from the file, so a save that replaced it or wrote into it would
  // show.
  config->log_config_.log_level_ = 1;
  // In the last case only the last byte has no room. It is written when the file is closed.
  for (const size_t room : {size_t{0}, size_t{5000}, before.size() - 1}) {
    const FullDisk full(room);
    EXPECT_EQ(config->save_to_file(kPath), ksb::kWriteFailed) << room;
  }
  EXPECT_EQ(text(), before);
  EXPECT_EQ(files(), 1u) << "nothing is left beside it";

  // /dev/full can be opened, but a write to it fails for lack of space. In a folder that doesn't
  // exist, opening fails already, with another result.
  EXPECT_EQ(config->save_to_file("/dev/full"), ksb::kWriteFailed);
  EXPECT_EQ(config->save_to_file("/no/such/folder/settings.xml"), ksb::kCannotWrite);
}

}  // namespace
