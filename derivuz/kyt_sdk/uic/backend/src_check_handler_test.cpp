// What the backend is asked about a text, and how its words come back in the game's encoding.
#include "derivuz/kyt_sdk/uic/backend/src_check_handler.h"

#include <gtest/gtest.h>

#include "derivuz/kyt_sdk/protocol/commands.h"
#include "derivuz/kyt_sdk/uic/testing/written_texts.h"

namespace kyt_sdk_impl {
namespace {

// The tests write as a game does, through send(), and read the request back from the bytes of the
// message. So they cover the packing as well, not just the struct that the handler fills.
class TextRequest : public WrittenTexts {
 protected:
  // What the backend is asked when a player writes this.
  static std::unique_ptr<UicCheckReq> ask(const KytSdkUicInputInfo& input) {
    // Earlier requests stay in the list, so the count taken before sending is the index of the new
    // one. If two are noted already, at(2) is the request of this text.
    const size_t before = requests().size();
    EXPECT_EQ(send(UicMsgType::kChat, input), 0);
    const WireMessage message = requests(before + 1).at(before);
    EXPECT_EQ(message.command, commands::kTextRequest);
    player_ = message.player.value();
    auto request = std::make_unique<UicCheckReq>();
    const std::string& body = message.body;
    EXPECT_EQ(request->unpack_from_buffer(body.data(), body.size(), nullptr, 0), 0);
    return request;
  }

  // Static because ask() is. It holds the player that the last asked message named outside its
  // body, until the next ask() overwrites it.
  static inline WirePlayer player_;
};

// The numbers given here run from 1 to 8 without repeating, so two fields that were swapped on the
// way would be noticed.
TEST_F(TextRequest, SaysWhoWroteWhat) {
  KytSdkUicInputInfo input = WrittenTexts::input("Ann", "hello");
  input.plat_id_ = 1;
  input.world_id_ = 2;
  input.channel_id_ = 3;
  // The largest id there is. It travels as decimal digits, and a detour through a signed or a
  // smaller type would change them.
  input.role_id_ = ~uint64_t{0};
  input.area_id_ = 4;
  input.role_level_ = 5;
  strcpy(input.role_name_, "Ann the Great");
  input.door_level_ = 6;
  input.msg_scene_ = 7;
  input.language_ = 8;
  strcpy(input.reserve_buf_, "more");
  input.reserve_buf_len_ = 4;

  const auto request = ask(input);
  const UicCommHead& head = request->comm_head_;
  EXPECT_EQ(head.app_id_, kGame);
  EXPECT_EQ(head.version_, 20200101u);
  EXPECT_STREQ(head.service_name_, "comm_kyt_sdk");
  EXPECT_EQ(head.scene_id_, 7u);
  EXPECT_EQ(head.rsp_type_, 3u);
  EXPECT_EQ(head.check_type_, 1u);
  // The account is the only part of the id that is compared here.
  EXPECT_NE(std::string(head.request_id_).find("-Ann-"), std::string::npos);

  const UicAccount& sender = request->user_data_.send_account_;
  EXPECT_STREQ(sender.account_, "Ann");
  EXPECT_EQ(sender.area_id_, 4u);
  EXPECT_STREQ(sender.role_id_, "18446744073709551615");
  EXPECT_STREQ(sender.role_name_, "Ann the Great");
  EXPECT_EQ(sender.role_level_, 5u);

  ASSERT_EQ(request->busi_data_.text_cnt_, 1u);
  const UicTextItem& text = request->busi_data_.text_list_[0];
  EXPECT_STREQ(text.text_, "hello");
  EXPECT_EQ(text.text_code_, 1u);
  EXPECT_EQ(text.text_language_, 8u);
  // The door level has no field of its own in this check. It is looked for as text in the punish
  // key.
  EXPECT_STREQ(text.punish_key_, "door_level_=6");
  EXPECT_STREQ(request->other_data_.other_, "more");

  // The message names the player a second time, outside the packed body, and that has to agree
  // with the input too.
  EXPECT_EQ(
      player_,
      (WirePlayer{
          .account = "Ann", .account_type = 1, .plat_id = 1, .game_id = kGame, .world_id = 2}));
}

// A text of the game, and the same in UTF-8.
struct Encoding {
  const char* behaviour;
  int8_t code;
  // A std::string, because UTF-16 has zero bytes within the text, where a plain C string would
  // end.
  std::string text;
  const char* utf8;
};
// The first character is U+4E2D: D6 D0 in GBK, E4 B8 AD in UTF-8, and 2D 4E in UTF-16 with the low
// byte first. The UTF-16 row states its size of 6, or the string would end at the zero byte behind
// the space.
const Encoding kEncodings[] = {
    {"GBK", 0, "\xD6\xD0 a", "\xE4\xB8\xAD a"},
    {"UTF-8", 1, "\xE4\xB8\xAD a", "\xE4\xB8\xAD a"},
    {"UTF-16", 2, std::string("\x2D\x4E \0a\0", 6), "\xE4\xB8\xAD a"},
};

TEST_F(TextRequest, IsInUtf8WhateverTheGameUses) {
  for (const Encoding& c : kEncodings) {
    SCOPED_TRACE(c.behaviour);
    configure([&](UicConfig& config) { config.user_input_code_ = c.code; });
    KytSdkUicInputInfo text = input("Ann", c.text);
    // The two bytes more bring the end of the text along, which takes two zero bytes in UTF-16.
    memcpy(text.role_name_, text.msg_, c.text.size() + 2);
    // The length counts UTF-16 units, not bytes: the 6 bytes of the example are 3 units.
    if (c.code == 2) text.msg_len_ /= 2;
    const auto request = ask(text);
    EXPECT_STREQ(request->busi_data_.text_list_[0].text_, c.utf8);
    EXPECT_STREQ(request->user_data_.send_account_.role_name_, c.utf8);
  }
}

// 81 begins a character of two bytes in GBK, and its second byte is missing. The half becomes
// U+FFFD, and the rest of the text still reaches the backend.
TEST_F(TextRequest, IsSentAlsoWhenItEndsWithHalfACharacter) {
  configure([](UicConfig& config) { config.user_input_code_ = 0; });
  EXPECT_STREQ(ask(input("Ann", "you are bad\x81"))->busi_data_.text_list_[0].text_,
               "you are bad\uFFFD");
}

// The request holds 1023 bytes of text, so 4 are left behind the 1019 dots. "a" and a character of
// three bytes fill them exactly. "ab" and the same character would need 5, so the character is
// dropped whole instead of being split. In these cases `utf8` is just the tail behind the dots.
TEST_F(TextRequest, IsCutBehindTheLastCharacterThatItHolds) {
  const std::string dots(1019, '.');
  const Encoding kCases[] = {
      {"letters", 1, dots + "abcde", "abcd"},
      {"a character that just fits", 1, dots + "a\u4e2db", "a\u4e2d"},
      {"one that doesn't", 1, dots + "ab\u4e2d", "ab"},
      {"one of four bytes", 1, dots + "a\U0001F600", "a"},
      {"one in GBK", 0, dots + "abc\xD6\xD0", "abc"},
  };
  for (const Encoding& c : kCases) {
    configure([&](UicConfig& config) { config.user_input_code_ = c.code; });
    EXPECT_EQ(ask(input("Ann", c.text))->busi_data_.text_list_[0].text_, dots + c.utf8)
        << c.behaviour;
  }
}

// Extra data is shortened where a text that grows too long is refused. The 2000 characters take
// 4000 bytes in either encoding of the game, but would take 6000 in UTF-8.
TEST_F(TextRequest, HoldsTheBeginningOfExtraDataThatIsTooLong) {
  const Encoding kCases[] = {{"GBK", 0, "\xD6\xD0", "\u4e2d"}, {"UTF-16", 2, "\x2D\x4E", "\u4e2d"}};
  for (const Encoding& c : kCases) {
    configure([&](UicConfig& config) { config.user_input_code_ = c.code; });
    KytSdkUicInputInfo text = input("Ann", "hello");
    for (int i = 0; i < 2000; ++i) c.text.copy(text.reserve_buf_ + 2 * i, 2);
    // Counted in units again: 2000 for UTF-16, but 4000 bytes for GBK.
    text.reserve_buf_len_ = c.code == 2 ? 2000 : 4000;
    // Whole characters of three bytes are added while they fit into 4094 bytes. That ends at 1364
    // characters, or 4092 bytes, because a further one would need 4095.
    std::string most;
    while (most.size() + 3 <= 4094) most += c.utf8;
    EXPECT_EQ(ask(text)->other_data_.other_, most) << c.behaviour;
  }
}

TEST_F(TextRequest, HoldsNothingOfTheOneBefore) {
  KytSdkUicInputInfo full = input("Ann", "hello");
  for (char* text : {full.role_name_, full.head_pic_url_, full.reserve_buf_}) strcpy(text, "Ann's");
  full.reserve_buf_len_ = 5;
  // This changes the kind of answer that is asked for, so the 3 at the end shows that this field
  // starts anew too.
  full.door_level_ = kReportOnlyDoorLevel;
  ask(full);
  const auto request = ask(input("Bob", ""));
  // The raw body is searched, so leftovers in fields that the test doesn't name are found as well.
  EXPECT_EQ(requests().back().body.find("Ann"), std::string::npos);
  EXPECT_STREQ(request->busi_data_.text_list_[0].text_, "");
  EXPECT_EQ(request->comm_head_.rsp_type_, 3u);
}

// 800 bytes in GBK, and 1200 in UTF-8.
std::string too_long_in_utf8() {
  std::string text;
  for (int i = 0; i < 400; ++i) text += "\xD6\xD0";
  return text;
}

TEST_F(TextRequest, SendsTheRoleNameAsItIsWhenItCantBeConverted) {
  configure([](UicConfig& config) { config.user_input_code_ = 0; });
  KytSdkUicInputInfo text = input("Ann", "hello");
  strcpy(text.role_name_, too_long_in_utf8().c_str());
  const auto request = ask(text);
  EXPECT_EQ(request->user_data_.send_account_.role_name_, too_long_in_utf8());
  // For a name that can be converted, SaysWhoWroteWhat expects 1 here.
  EXPECT_EQ(request->comm_head_.check_type_, 100u);
}

// The 800 bytes of GBK need 1200 in UTF-8, more than the 1023 that the request holds. An account
// may have 63 characters, so 64 are one too many.
TEST_F(TextRequest, IsNotSentForWhatTheBackendCantRead) {
  struct Case {
    const char* behaviour;
    std::string player;
    std::string text;
    int result;
  };
  const Case kCases[] = {
      {"a text that is too long in UTF-8", "Ann", too_long_in_utf8(), 3},
      {"an account of 64 characters", std::string(64, 'a'), "bad", 1},
  };
  configure([](UicConfig& config) { config.user_input_code_ = 0; });
  for (const Case& c : kCases) {
    SCOPED_TRACE(c.behaviour);
    const size_t before = requests().size();
    // The handler is called directly to see its reason. The game doesn't learn it: write() returns
    // 0 for the same input, and the verdict comes from the local check once the waiting time is
    // over.
    EXPECT_EQ(SrcCheckHandler::handle_chat_user_input_src(input(c.player.c_str(), c.text), 1),
              c.result);
    EXPECT_EQ(write(c.player.c_str(), c.text), 0);
    pass(milliseconds(500));
    EXPECT_EQ(verdicts().size(), 1u) << "it is checked locally";
    EXPECT_EQ(requests().size(), before);
  }
}

// A reply is sent all the same. Neither that reply nor the end of the waiting time may bring the
// game a verdict, since no input waits for one.
TEST_F(TextRequest, WaitsForNoAnswerWhenTheTextIsOnlyReported) {
  answer_texts([](auto&) {});
  KytSdkUicInputInfo text = input("Ann", "hello");
  text.door_level_ = 1023;
  EXPECT_EQ(ask(text)->comm_head_.rsp_type_, 1u);
  take_reply();
  pass(milliseconds(500));
  EXPECT_EQ(verdicts(), Verdicts{});
}

TEST_F(TextRequest, BringsTheMaskedTextBackInTheGamesEncoding) {
  for (const Encoding& c : kEncodings) {
    SCOPED_TRACE(c.behaviour);
    configure([&](UicConfig& config) { config.user_input_code_ = c.code; });
    answer_texts([&c](auto& reply) {
      // The backend's 1 shows up as the 2 in the noted verdict.
      reply.text_result_list_[0].check_ret_ = 1;
      strcpy(reply.text_result_list_[0].result_text_, c.utf8);
    });
    EXPECT_EQ(write("Ann", std::string("x\0x\0", c.code == 2 ? 4 : 1)), 0);
    take_reply();
    // For UTF-16 this leaves 2D 4E 20, because the high byte of the space is zero.
    const std::string text(c.text.c_str());  // the verdict is noted up to its first NUL
    EXPECT_EQ(verdicts(), Verdicts{"Ann: 2 " + text + " (0)"});
  }
}

// The backend's text ends after two bytes of a character that has three, so it can't become GBK.
// What the game gets is its own "bad", masked in full, and nothing of the broken text.
TEST_F(TextRequest, MasksTheWholeTextWhenTheBackendsCantBeConverted) {
  configure([](UicConfig& config) { config.user_input_code_ = 0; });
  answer_texts([](auto& reply) {
    reply.text_result_list_[0].check_ret_ = 1;
    strcpy(reply.text_result_list_[0].result_text_, "cut \xE4\xB8");
  });
  EXPECT_EQ(write("Ann", "bad"), 0);
  take_reply();
  EXPECT_EQ(verdicts(), Verdicts{"Ann: 2 *** (0)"});
}

}  // namespace
}  // namespace kyt_sdk_impl
