// How records of settings are read from XML and written as XML.
#include <gtest/gtest.h>

#include <memory>
#include <string>
#include <vector>

#include "commlib/ksb/runtime/result.h"
#include "commlib/ksb/runtime/xml/xml_reader.h"
#include "derivuz/kyt_sdk/config/base.ksb.h"
#include "derivuz/kyt_sdk/config/connection.ksb.h"
#include "derivuz/kyt_sdk/config/download.ksb.h"
#include "derivuz/kyt_sdk/config/event_log.ksb.h"
#include "derivuz/kyt_sdk/config/light_feature.ksb.h"
#include "derivuz/kyt_sdk/config/user_input_check.ksb.h"

namespace {

using ksb::kXmlAttributes;
using ksb::kXmlElements;

// Reads the record from an element that has this content.
template <class R>
int32_t read(R* record, const std::string& content, int32_t mode = kXmlElements) {
  const std::string name = R::ksb_table.name;
  const std::string xml = "<" + name + ">" + content + "</" + name + ">";
  record->construct();
  return record->load_from_buffer(xml.data(), xml.size(), mode);
}

// The record's XML without the declaration.
template <class R>
std::string written(const R& record, int32_t mode) {
  std::string xml(1 << 16, '\0');
  size_t length = 0;
  EXPECT_EQ(record.save_to_buffer(xml.data(), xml.size(), &length, mode), 0);
  return xml.substr(0, length).substr(xml.find('\n') + 1);
}

TEST(ReadingConfigs, TakesNumbersThatFitTheirField) {
  const struct {
    const char* text;
    int32_t result;
    int value;
  } kCases[] = {
      {"0x1", 0, 1},
      {"1", 0, 1},
      {"01", 0, 1},
      {" 255 ", 0, 255},
      {"\n7\n", 0, 7},
      {"", 0, 1},  // the default
      {"   ", 0, 1},
      {"256", ksb::kNumberOutOfRange, 1},
      {"-1", ksb::kNumberOutOfRange, 1},
      {"yes", ksb::kNameNotNumber, 1},
      {"+", ksb::kNoDigits, 1},
  };
  for (const auto& [text, result, value] : kCases) {
    ChannelConfig config;
    const std::string element = "is_dp_anti_data_merge_";
    EXPECT_EQ(read(&config, "<" + element + ">" + text + "</" + element + ">"), result) << text;
    EXPECT_EQ(config.is_dp_anti_data_merge_, value) << text;
  }
}

TEST(ReadingConfigs, TakesTextsThatFitTheirField) {
  const auto read_name = [](const std::string& name) {
    WlaxThredConf config;
    const int32_t result = read(&config, "<table_name_>" + name + "</table_name_>");
    return result == 0 ? config.table_name_ : std::to_string(result);
  };
  EXPECT_EQ(read_name("  a &lt;b&gt;  "), "a <b>");
  EXPECT_EQ(read_name(std::string(31, 'x')), std::string(31, 'x'));
  EXPECT_EQ(read_name(std::string(32, 'x')), std::to_string(ksb::kTextTooLong));
}

TEST(ReadingConfigs, CountsNumbers) {
  const struct {
    const char* content;
    int32_t result;
    std::vector<uint32_t> commands;
  } kCases[] = {
      {"<cmd_list_>300001 300035</cmd_list_>", 0, {300001, 300035}},
      {"<cmd_cnt_>\n</cmd_cnt_><cmd_list_>300001</cmd_list_>", 0, {300001}},
      {"<cmd_cnt_>3</cmd_cnt_><cmd_list_>1 2 3 4 5</cmd_list_>", 0, {1, 2, 3}},
      {"<cmd_cnt_>5</cmd_cnt_>", 0, {}},
      {"", 0, {}},
      {"<cmd_cnt_>17</cmd_cnt_>", ksb::kCountTooLarge, {}},
      {"<cmd_list_>1 two</cmd_list_>", ksb::kNameNotNumber, {}},
  };
  for (const auto& [content, result, commands] : kCases) {
    SpecialOpenDownCmdInfo info;
    EXPECT_EQ(read(&info, content), result) << content;
    std::vector<uint32_t> read_commands;
    for (int i = 0; i < info.cmd_cnt_; ++i) read_commands.push_back(info.cmd_list_[i]);
    EXPECT_EQ(read_commands, commands) << content;
  }
}

TEST(ReadingConfigs, CountsRecords) {
  const std::string a =
      "<table_list_><table_name_>a</table_name_><thred_>-1</thred_></table_list_>";
  const std::string b = "<table_list_><table_name_>b</table_name_></table_list_>";
  const struct {
    std::string content;
    int32_t result;
    std::string tables;
  } kCases[] = {
      {a + b, 0, "a:-1 b:0 "},
      {a + "<table_cnt_>1</table_cnt_>" + b, 0, "a:-1 "},
      {a + "<table_cnt_>3</table_cnt_>" + b, 0, "a:-1 b:0 "},
      {a + "<table_cnt_>0</table_cnt_>", 0, ""},
      {"", 0, ""},
      {a + "<table_cnt_>129</table_cnt_>", ksb::kCountTooLarge, ""},
  };
  for (const auto& [content, result, tables] : kCases) {
    const auto config = std::make_unique<WlaxSpeedLimitConf>();
    EXPECT_EQ(read(config.get(), content), result) << content;
    std::string read_tables;
    for (uint32_t i = 0; i < config->table_cnt_; ++i) {
      const WlaxThredConf& table = config->table_list_[i];
      read_tables += table.table_name_ + (":" + std::to_string(table.thred_)) + " ";
    }
    EXPECT_EQ(read_tables, tables) << content;
  }
}

TEST(ReadingConfigs, TellsAMissingPartFromAnEmptyOne) {
  const auto config = std::make_unique<UicConfig>();
  EXPECT_EQ(read(config.get(), ""), 0);
  EXPECT_EQ(config->local_engine_cfg_.cnt_, 1u) << "the default";
  EXPECT_EQ(read(config.get(), "<local_engine_cfg_/>"), 0);
  EXPECT_EQ(config->local_engine_cfg_.cnt_, 0u) << "the engines that are there";
}

TEST(ReadingConfigs, FindsArraysButNoNumbersInTheWrongMode) {
  SpecialOpenDownCmdInfo info;
  EXPECT_EQ(read(&info, "<cmd_cnt_>1</cmd_cnt_><cmd_list_>5 6</cmd_list_>", kXmlAttributes), 0);
  EXPECT_EQ(info.cmd_cnt_, 2) << "the count was looked for among the attributes";
}

TEST(ReadingConfigs, NeedsTheElementOfTheRecord) {
  CurlConfig config;
  const auto load = [&](const std::string& xml) {
    return config.load_from_buffer(xml.data(), xml.size());
  };
  EXPECT_EQ(load(""), ksb::kNoElement);
  EXPECT_EQ(load("<Other/>"), ksb::kNoElement);
  EXPECT_EQ(load("<CurlConfig>"), ksb::kNotXml);
  EXPECT_EQ(load(std::string("<CurlConfig>\0</CurlConfig>", 26)), ksb::kNotXml);
  EXPECT_EQ(load("<Other/><CurlConfig/>"), 0);
  EXPECT_EQ(config.load_from_buffer(nullptr, 0), ksb::kNoBuffer);
  EXPECT_EQ(config.load_from_text(nullptr), ksb::kNoBuffer);
  EXPECT_EQ(config.load_from_file(nullptr), ksb::kNoBuffer);
}

TEST(ReadingConfigs, TakesPartsOfALargerDocument) {
  KsbXmlReader reader;
  const std::string xml =
      "<all><CurlConfig><connect_timeout_>1</connect_timeout_></CurlConfig><CurlConfig/></all>";
  ASSERT_EQ(reader.construct_from_copy(xml.data(), xml.size(), kXmlElements), 0);
  ASSERT_EQ(reader.enter_element("all"), 0);
  CurlConfig config;
  EXPECT_EQ(config.load_from_element(reader), 0);
  EXPECT_EQ(config.connect_timeout_, 1u);
  EXPECT_EQ(config.load_from_element(reader), 0);
  EXPECT_EQ(config.connect_timeout_, 2u);
  EXPECT_EQ(config.load_from_element(reader), ksb::kNoElement);
}

TEST(WritingConfigs, ExplainsEachElement) {
  SpecialOpenDownCmdInfo info;
  ASSERT_EQ(read(&info, "<cmd_list_>300001 300035</cmd_list_>"), 0);
  EXPECT_EQ(written(info, kXmlElements),
            "\n<SpecialOpenDownCmdInfo>\n"
            "\t<!-- cmd_cnt_'s default value: 0 -->\n"
            "\t<cmd_cnt_> 0x02 </cmd_cnt_>\n\n"
            "\t<!-- cmd_list_: 命令字列表 -->\n"
            "\t<!-- cmd_list_ is an array of 16 elements -->\n"
            "\t<!-- 'cmd_cnt_' decides how many elements of 'cmd_list_' are used -->\n"
            "\t<cmd_list_> 300001 300035 </cmd_list_>\n"
            "</SpecialOpenDownCmdInfo>\n");
  EXPECT_EQ(written(info, kXmlAttributes),
            "\n<SpecialOpenDownCmdInfo cmd_cnt_=\"0x02\">\n"
            "\t<cmd_list_> 300001 300035 </cmd_list_>\n"
            "</SpecialOpenDownCmdInfo>\n");
}

TEST(WritingConfigs, NestsRecords) {
  const auto config = std::make_unique<ConfigFromDB>();
  config->construct();
  EXPECT_EQ(written(*config, kXmlAttributes), "\n<ConfigFromDB cnt_=\"0x00\"/>\n");
  config->cnt_ = 1;
  strcpy(config->config_list_[0].name_, "a&b");
  EXPECT_EQ(
      written(*config, kXmlAttributes),
      "\n<ConfigFromDB cnt_=\"0x01\">\n"
      "\t<config_list_ name_=\"a&amp;b\" type_=\"0x00\">\n"
      "\t\t<db_config_ hostname_=\"\" host_name_resolve_tm_=\"0\" account_=\"\" password_=\"\""
      " port_=\"0\" db_name_=\"\" table_name_=\"\"/>\n"
      "\t</config_list_>\n"
      "</ConfigFromDB>\n");
}

TEST(WritingConfigs, NamesTheBoundsThatHaveAName) {
  const auto item = std::make_unique<FeatureVersionItem>();
  ASSERT_EQ(read(item.get(), "<data_>0x01 2 0xff</data_>"), 0);
  const std::string xml = written(*item, kXmlElements);
  EXPECT_NE(xml.find("<!-- data_ is an array of MAX_FEATURE_DATA_LEN elements -->"), xml.npos);
  EXPECT_NE(xml.find("<data_> 0x01 0x02 0xff </data_>"), xml.npos);
}

TEST(WritingConfigs, NeedsRoomForTheEndOfTheText) {
  AccessTestConfig config;
  config.construct();
  char xml[184];
  size_t length = 7;
  EXPECT_EQ(config.save_to_buffer(xml, 183, &length, kXmlAttributes), ksb::kOutputFull);
  EXPECT_EQ(length, 7u);
  EXPECT_EQ(config.save_to_buffer(xml, 184, &length, kXmlAttributes), 0);
  EXPECT_EQ(std::string(xml, length),
            "<?xml version=\"1.0\" encoding=\"GBK\" standalone=\"yes\" ?>\n"
            "<AccessTestConfig is_echo_anti_data_=\"0x00\" is_send_server_info_to_checker_=\"0x01\""
            " is_send_all_server_tick_to_checker_=\"0x00\"/>\n");
}

TEST(WritingConfigs, RefusesACountAboveItsBound) {
  SpecialOpenDownCmdInfo info;
  info.construct();
  info.cmd_cnt_ = 17;
  char xml[1024];
  EXPECT_EQ(info.save_to_buffer(xml, sizeof(xml), nullptr, kXmlElements), ksb::kCountTooLarge);
  EXPECT_EQ(info.save_to_buffer(xml, sizeof(xml), nullptr, kXmlAttributes), ksb::kCountTooLarge);
}

}  // namespace
