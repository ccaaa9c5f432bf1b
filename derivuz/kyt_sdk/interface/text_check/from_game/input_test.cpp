#include "derivuz/kyt_sdk/interface/text_check/from_game/input.h"

#include <gtest/gtest.h>

#include <fstream>
#include <memory>
#include <string>

#include "derivuz/kyt_sdk/base/sdk_state.h"
#include "derivuz/kyt_sdk/base/settings/configuration.h"
#include "derivuz/kyt_sdk/base/settings/extra_config.h"
#include "derivuz/kyt_sdk/interface/text_check/from_game/topics_input.h"
#include "testing/files/temp_root.h"

namespace kyt_sdk_impl {
namespace {

using namespace KytSdkUicParamAdapter;
using namespace KytSdkUicParamAdapterV5;

const std::string kLong(20000, 'a');

// Returns a copy that ends before the language, as the records of older games do. The copy is on
// the heap, so that the address sanitiser notices a read behind its end.
template <class Record>
std::unique_ptr<char[]> older(const Record& record) {
  auto bytes = std::make_unique<char[]>(offsetof(Record, language));
  memcpy(bytes.get(), &record, offsetof(Record, language));
  return bytes;
}

KytSdkUicChatUserInputInfo chat_of_ann() {
  KytSdkUicChatUserInputInfo chat = {};
  strcpy(chat.account.account_, "ann");
  chat.account.account_type_ = KYT_SDK_ACCOUNT_OPENID;
  chat.account.channel_id_ = 99;  // not used: the record has a channel of its own
  chat.msg_category = 1;
  chat.channel_id = 2;
  chat.role_id = 3;
  chat.role_level = 4;
  chat.role_name = "Ann";
  chat.role_name_len = 3;
  chat.msg = "hello";
  chat.msg_len = 5;
  chat.door_level = 5;
  chat.callback_data = "\0\1";
  chat.callback_data_len = 2;
  chat.game_data = "{}";
  chat.game_data_len = 2;
  chat.language = 4;
  return chat;
}

TEST(TextCheckInput, TakesEveryMemberOfAChatRecord) {
  const KytSdkUicInputInfo input = adapt_uic_input_info(chat_of_ann());
  EXPECT_STREQ(input.account_, "ann");
  EXPECT_EQ(input.account_type_, KYT_SDK_ACCOUNT_OPENID);
  EXPECT_EQ(input.msg_scene_, 1u);
  EXPECT_EQ(input.channel_id_, 2u);
  EXPECT_EQ(input.area_id_, 2u);
  EXPECT_EQ(input.role_id_, 3u);
  EXPECT_EQ(input.role_level_, 4u);
  EXPECT_STREQ(input.role_name_, "Ann");
  EXPECT_STREQ(input.msg_, "hello");
  EXPECT_EQ(input.door_level_, 5u);
  EXPECT_EQ(std::string(input.callback_data_, input.callback_data_len_), std::string("\0\1", 2));
  EXPECT_STREQ(input.reserve_buf_, "{}");
  EXPECT_EQ(input.language_, 4u);
}

TEST(TextCheckInput, CutsWhatIsTooLong) {
  using Chat = KytSdkUicChatUserInputInfo;
  using Input = KytSdkUicInputInfo;
  struct Case {
    const char* what;
    void (*change)(Chat*);
    uint32_t Input::*member;
    uint32_t expected;
  };
  // clang-format off
  const Case cases[] = {
      {"the text",               [](Chat* chat) { chat->msg = kLong.c_str(); chat->msg_len = 5000; },                     &Input::msg_len_, 2047},
      {"no text",                [](Chat* chat) { chat->msg = nullptr; },                                                 &Input::msg_len_, 0},
      {"the role name",          [](Chat* chat) { chat->role_name = kLong.c_str(); chat->role_name_len = 2000; },         &Input::role_name_len_, 1023},
      {"an empty role name",     [](Chat* chat) { chat->role_name_len = 0; },                                             &Input::role_name_len_, 0},
      {"the callback data",      [](Chat* chat) { chat->callback_data = kLong.c_str(); chat->callback_data_len = 2000; }, &Input::callback_data_len_, 1023},
      {"no callback data",       [](Chat* chat) { chat->callback_data = nullptr; },                                       &Input::callback_data_len_, 0},
      {"the game's data",        [](Chat* chat) { chat->game_data = kLong.c_str(); chat->game_data_len = 5000; },         &Input::reserve_buf_len_, 4094},
      {"the highest door level", [](Chat* chat) { chat->door_level = 10; },                                               &Input::door_level_, 10},
      {"a higher door level",    [](Chat* chat) { chat->door_level = 11; },                                               &Input::door_level_, 0},
      {"the report-only level",  [](Chat* chat) { chat->door_level = 1023; },                                             &Input::door_level_, 1023},
  };
  // clang-format on
  for (const Case& c : cases) {
    Chat chat = chat_of_ann();
    c.change(&chat);
    EXPECT_EQ(adapt_uic_input_info(chat).*c.member, c.expected) << c.what;
  }
}

TEST(TextCheckInput, KnowsPlayersByOpenid) {
  KytSdkFramework::set_game_id(42);
  const std::string openid(28, 'x');
  KytSdkFormbgameUicInputInfo text = {};
  text.openid = {openid.data(), 28};
  text.world_id = 7;
  text.role_id = 8;
  text.msg = "hello";
  text.msg_len = 5;
  text.language = 4;

  KytSdkUicChatUserInputInfo chat;
  ASSERT_EQ(adapt_formbgame_uic_input_info(text, &chat), 0);
  EXPECT_EQ(chat.account.account_, openid);
  EXPECT_EQ(chat.account.account_type_, KYT_SDK_ACCOUNT_OPENID_28);
  EXPECT_EQ(chat.account.game_id_, 42u);
  EXPECT_EQ(chat.account.world_id_, 7u);
  EXPECT_EQ(chat.role_id, 8u);
  EXPECT_EQ(chat.language, 4u);
  EXPECT_STREQ(adapt_uic_input_info(chat).msg_, "hello");

  text.openid = {nullptr, 28};
  EXPECT_EQ(adapt_formbgame_uic_input_info(text, &chat), 1);
  KytSdkFramework::set_game_id(0);
}

TEST(TextCheckInput, ReadsNoLanguageOfOlderRecords) {
  const auto record = older(chat_of_ann());
  const auto chat = without_language(*reinterpret_cast<KytSdkUicChatUserInputInfo*>(record.get()));
  EXPECT_STREQ(chat.msg, "hello");
  EXPECT_EQ(chat.language, 0u);
}

TEST(TextCheckInput, MeasuresTextsThatComeWithoutALength) {
  KytSdkUicTextUserInputInfo text = {};
  memset(text.account.account_, 'a', sizeof(text.account.account_));  // without a NUL
  text.account.channel_id_ = 2;
  text.account.role_id_ = 3;
  text.scene_id = 1;
  text.role_name = "Ann";
  text.head_pic_url = kLong.c_str();
  text.text = kLong.c_str();
  text.extra_data = kLong.c_str();
  const KytSdkUicInputInfo input = adapt_uic_input_text_info(text);
  EXPECT_EQ(input.account_, std::string(64, 'a'));
  EXPECT_EQ(input.area_id_, 2u);
  EXPECT_EQ(input.role_id_, 3u);
  EXPECT_EQ(input.msg_scene_, 1u);
  EXPECT_EQ(input.role_name_len_, 3u);
  EXPECT_EQ(input.head_pic_url_, std::string(1023, 'a'));
  EXPECT_EQ(input.msg_len_, 2047u);
  EXPECT_EQ(input.reserve_buf_len_, 4094u);
  EXPECT_EQ(input.door_level_, 1u);
}

TEST(TextCheckInput, TakesAllTextsInTheGamesEncoding) {
  const auto settings = default_config();
  settings->uic_config_.user_input_code_ = 2;
  set_config(settings);
  const auto* const two_units = reinterpret_cast<const char*>(u"{}");
  KytSdkUicTextUserInputInfo text = {};
  text.role_name = text.text = text.extra_data = two_units;
  KytSdkUicChatUserInputInfo chat = {};
  chat.role_name = chat.msg = chat.game_data = two_units;
  chat.role_name_len = chat.msg_len = chat.game_data_len = 2;
  const KytSdkUicInputInfo inputs[] = {adapt_uic_input_text_info(text), adapt_uic_input_info(chat)};
  set_config(default_config());
  for (const KytSdkUicInputInfo& input : inputs) {
    for (const char* copy : {input.role_name_, input.msg_, input.reserve_buf_})
      EXPECT_EQ(std::string(copy, 6), std::string(two_units, 6));
    EXPECT_EQ(input.reserve_buf_len_, 2u);
  }
}

TEST(TextCheckInput, HasTheWorldThatTheOperatorNames) {
  const TempRoot root;
  std::ofstream(root.path() + "/kytsdk_extra_info.txt") << "world_id=17";
  KytSdkFramework::load_extra_cfg();
  EXPECT_EQ(adapt_uic_input_info(chat_of_ann()).world_id_, 17u);
  EXPECT_EQ(adapt_uic_input_multi_text_info({}).world_id_, 17u);

  const auto text = std::make_unique<KytSdkUicTextInputInfoV5Ex>();
  text->account.world_id = 7;
  KytSdkUicInputInfo input;
  const char* error;
  ASSERT_EQ(adapter_input_text_v5_ex(*text, &input, &error), 0);
  EXPECT_EQ(input.world_id_, 7u) << "the checks topic by topic keep the game's own";
}

TEST(TextCheckInput, RefusesCallbackDataThatIsTooLong) {
  struct Case {
    uint32_t length;
    int32_t result;
    uint32_t kept;  // version 4 also keeps the NUL
  };
  const auto account = std::make_unique<KytSdkUicAccountV4>();
  for (const Case& c : {Case{0, 0, 1}, Case{1022, 0, 1023}, Case{1023, -1, 0}}) {
    const auto text = std::make_unique<KytSdkUicTextInputInfoV4>();
    text->account = account.get();
    memset(reinterpret_cast<char*>(text.get()) + offsetof(KytSdkUicTextInputInfoV4, callback_data),
           'a', c.length);
    KytSdkUicInputInfo input;
    const char* error = "";
    EXPECT_EQ(adapter_input_text_v4(*text, &input, &error), c.result) << c.length;
    EXPECT_EQ(input.callback_data_len_, c.kept) << c.length;
    EXPECT_STREQ(error, c.result == 0 ? "" : "callback data too long");
  }
  for (const Case& c : {Case{0, 0, 0}, Case{1024, 0, 1024}, Case{1025, -1, 0}}) {
    const auto text = std::make_unique<KytSdkUicTextInputInfoV5Ex>();
    text->callback_data_len = c.length;
    memset(text->callback_data, 'a', sizeof(text->callback_data));
    KytSdkUicInputInfo input;
    const char* error = "";
    EXPECT_EQ(adapter_input_text_v5_ex(*text, &input, &error), c.result) << c.length;
    EXPECT_EQ(input.callback_data_len_, c.kept) << c.length;
    EXPECT_EQ(std::string(input.callback_data_, c.kept), std::string(c.kept, 'a'));
    EXPECT_STREQ(error, c.result == 0 ? "" : "callback data too long");
  }
}

// The members behind the texts hold letters, too. So a text that is read too far is too long.
TEST(TextCheckInput, ReadsNoTextBeyondItsArray) {
  const auto account = std::make_unique<KytSdkUicAccountV4>();
  memset(account->account, 'a', sizeof(account->account));
  memset(account->role_name, 'r', sizeof(account->role_name));
  account->plat_id = account->role_level = 0x6161;
  const auto text = std::make_unique<KytSdkUicTextInputInfoV4>();
  text->account = account.get();
  memset(text->text, 't', sizeof(text->text));
  text->language = 0x61616161;
  memset(text->extra_data, 'e', sizeof(text->extra_data));
  KytSdkUicInputInfo input;
  const char* error;
  ASSERT_EQ(adapter_input_text_v4(*text, &input, &error), 0);
  EXPECT_EQ(input.account_, std::string(64, 'a'));
  EXPECT_EQ(input.role_name_, std::string(1023, 'r'));
  EXPECT_EQ(input.msg_, std::string(1028, 't'));
  EXPECT_EQ(input.reserve_buf_, std::string(4094, 'e'));

  text->account = nullptr;
  EXPECT_EQ(adapter_input_text_v4(*text, &input, &error), -1);
}

}  // namespace
}  // namespace kyt_sdk_impl
