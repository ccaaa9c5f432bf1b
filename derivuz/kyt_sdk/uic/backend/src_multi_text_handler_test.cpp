// Several texts of one player at once.
#include "derivuz/kyt_sdk/uic/backend/src_multi_text_handler.h"

#include <gtest/gtest.h>

#include "commlib/comm/version.h"
#include "derivuz/kyt_sdk/protocol/commands.h"
#include "derivuz/kyt_sdk/uic/engine/characters/user_text.h"
#include "derivuz/kyt_sdk/uic/testing/written_texts.h"
#include "fordorvek_proto_public_sdk_entrysvr_src_v5.pb.h"

namespace kyt_sdk_impl {
namespace {

using sec_pb_proto::SdkUicBatchMultiTextReqV5;
using sec_pb_proto::SdkUicBatchMultiTextResponseV5;

// Plays both sides: write_all() is the game that passes its texts, and answer_with() is the
// backend. An answer has to be set before the texts are written, because it is made from the
// request.
class MultiText : public WrittenTexts {
 protected:
  using Texts = std::vector<KytSdkUicMultiTextItem>;

  // The title and the introduction are null unless a test gives them, and the text itself may be
  // null too.
  static KytSdkUicMultiTextItem text(const char* text, const char* title = nullptr,
                                     const char* introduction = nullptr) {
    return {.scene_id = 1,
            .text = text,
            .title = title,
            .introduction = introduction,
            .language = 0,
            .extra_data = nullptr};
  }

  static int32_t write_all(const Texts& texts) {
    KytSdkUicInputInfo input = WrittenTexts::input("Ann", "");
    input.multi_text_cnt_ = static_cast<uint32_t>(texts.size());
    // The array is lent, not handed over. Tests pass lists that die with the call, so the SDK has
    // to copy the texts before send() returns.
    input.multi_text_array_ = texts.data();
    return send(UicMsgType::kMultiText, &input);
  }

  static void answer_with(std::function<void(SdkUicBatchMultiTextResponseV5&)> change) {
    // `change` is captured by value, because the answer is made after answer_with() has returned.
    answer(commands::kMultiTextRequest, [change](const WireMessage& asked) {
      SdkUicBatchMultiTextReqV5 request;
      EXPECT_TRUE(request.ParseFromString(asked.body));
      SdkUicBatchMultiTextResponseV5 reply;
      // The callback data is returned before `change` runs, so a case can replace or clear it to
      // act as a reply for somebody else.
      reply.set_callback_data_(request.other_data_().callback_data_());
      change(reply);
      return asked.reply(commands::kMultiTextReply, reply.SerializeAsString()).encode();
    });
  }
  static void add_result(SdkUicBatchMultiTextResponseV5& reply, uint32_t check_ret,
                         const char* text) {
    auto* result = reply.add_batch_result_();
    result->set_check_ret_(check_ret);
    // The same 7 for each result. In the verdicts it tells the backend's judgement from the local
    // engine's, which shows 100 or 100007.
    result->set_evil_type_(7);
    result->set_result_text_(text);
  }
};

TEST_F(MultiText, GetsTheVerdictOfTheBackend) {
  struct Case {
    const char* behaviour;
    std::function<void(SdkUicBatchMultiTextResponseV5&)> reply;
    Verdicts verdicts;
  };
  // The texts are "one" and "bad" in each case. A reply with one result too few is answered at
  // once with the local engine's verdict. Empty verdicts stand for a reply that is refused, after
  // which the input goes on waiting.
  const Case kCases[] = {
      {"two results",
       [](auto& reply) {
         add_result(reply, 0, "one");
         add_result(reply, 1, "xxx");
       },
       {"Ann: 0 one (7) 1 xxx (7)"}},
      {"one too few: the local engine's",
       [](auto& reply) { add_result(reply, 0, "one"); },
       {"Ann: 0 one (100) 2 *** (100007)"}},
      {"an error", [](auto& reply) { reply.set_err_code_(5); }, {"Ann: error 1"}},
      {"eleven results",
       [](auto& reply) {
         for (int i = 0; i < 11; ++i) add_result(reply, 0, "one");
       },
       {}},
      {"another player's",
       [](auto& reply) { reply.set_callback_data_(R"({"account_":"Bob"})"); },
       {}},
      {"nobody's", [](auto& reply) { reply.clear_callback_data_(); }, {}},
  };
  for (const Case& c : kCases) {
    SCOPED_TRACE(c.behaviour);
    answer_with(c.reply);
    EXPECT_EQ(write_all({text("one"), text("bad")}), 0);
    take_reply();
    EXPECT_EQ(verdicts(), c.verdicts);
    pass(milliseconds(500));
    const Verdicts local = {"Ann: 0 one (100) 2 *** (100007)"};
    // An input gets one verdict. If the reply brought it, nothing may follow; if the reply was
    // refused, the local verdict comes when the time is over. verdicts() gives what came since it
    // was last called, so the first verdict isn't seen again.
    EXPECT_EQ(verdicts(), c.verdicts.empty() ? local : Verdicts{});
  }
}

// The same error code gives "error 1" in the test above. With this setting off the reply is kept
// back, and the game gets a normal verdict after the wait.
TEST_F(MultiText, IsCheckedLocallyWhenTheGameWantsNoErrors) {
  configure([](UicConfig& config) { config.if_return_backend_error_ = 0; });
  answer_with([](auto& reply) { reply.set_err_code_(5); });
  EXPECT_EQ(write_all({text("bad")}), 0);
  take_reply();
  pass(milliseconds(500));
  EXPECT_EQ(verdicts(), Verdicts{"Ann: 2 *** (100007)"});
}

// A bad title or introduction gives 1 and leaves the text as it is, while a bad text gives 2 and
// is masked. A null text is noted as an empty one.
TEST_F(MultiText, IsDirtyByItsTitleAndIntroductionToo) {
  // With the backend switched off there is no reply to wait for, so 10 milliseconds are enough
  // below.
  configure([](UicConfig& config) { config.use_backend_check_ = 0; });
  EXPECT_EQ(write_all({text("one", "bad"), text("two", "fine", "bad"), text("three", "fine"),
                       text(nullptr, "bad")}),
            0);
  pass(milliseconds(10));
  EXPECT_EQ(verdicts(), Verdicts{"Ann: 1 one (100007) 1 two (100007) 0 three (100) 1  (100007)"});
}

TEST_F(MultiText, SaysWhoWroteWhat) {
  const std::string longest(20000, 'x');
  const size_t before = requests().size();
  Texts texts(12, text("hello", "title"));
  // The item points into `longest`, which therefore has to live until the texts are written.
  texts[0] = text(longest.c_str());
  EXPECT_EQ(write_all(texts), 0);
  const auto message = requests(before + 1).at(before);
  EXPECT_EQ(message.command, commands::kMultiTextRequest);
  EXPECT_EQ(message.player->account, "Ann");

  SdkUicBatchMultiTextReqV5 request;
  ASSERT_TRUE(request.ParseFromString(message.body));
  EXPECT_EQ(request.comm_head_().app_id_(), kGame);
  EXPECT_EQ(request.comm_head_().sdk_version_(), kBuildVersion);
  EXPECT_EQ(request.comm_head_().interf_type_(), 6u);
  EXPECT_EQ(request.account_().send_account_().account_(), "Ann");
  ASSERT_EQ(request.busi_data_().multi_data__size(), 10) << "no more are taken";
  EXPECT_EQ(request.busi_data_().multi_data_(0).text_().size(), 14999u);
  const auto& second = request.busi_data_().multi_data_(1);
  EXPECT_EQ(second.text_(), "hello");
  EXPECT_EQ(second.title_(), "title");
  EXPECT_TRUE(second.has_introduction_()) << "an empty text is sent too";
}

TEST_F(MultiText, EndsInWhateverEncodingIsConfiguredMeanwhile) {
  for (const char* written : {"", "x", "xx"}) {
    // The encoding may be switched to UTF-16 while a text waits, and its end is then two zero
    // bytes. "x" is read as the unit 78 00, and with the end behind it that makes 4 bytes. The
    // string must hold 3 of them, as the NUL of std::string is the fourth.
    const UicBatchTextItem item(text(written));
    const size_t units = UserText::length(TextEncoding::kUtf16, item.text_.data());
    EXPECT_LE(2 * (units + 1), item.text_.size() + 1) << "the end lies within the string";
  }
}

TEST_F(MultiText, IsCheckedLocallyWhenItIsTooLongToBeSent) {
  // The counter goes on through the tests, so the difference counts and not the value.
  const auto not_sent = [] {
    return KytSdkReporter::instance().value(KytSdkStatId::kMultiTextRequestsFailed, kGame, -6);
  };
  const uint64_t before = not_sent();
  const std::string longest(14999, 'x');
  // Ten texts of 14999 bytes are 149990, far above the 64 KiB that a request may have. The game
  // still gets 0, because the local check steps in.
  EXPECT_EQ(write_all(Texts(10, text(longest.c_str()))), 0);
  EXPECT_EQ(not_sent(), before + 1);
  pass(milliseconds(500));
  EXPECT_EQ(verdicts().size(), 1u);
}

TEST_F(MultiText, IsJudgedWholeAndCutBehindWholeCharacters) {
  configure([](UicConfig& config) { config.use_backend_check_ = 0; });
  // The words stand behind 14990 dots, so they are found only if the text is read to its end.
  const std::string dots(14990, '.');
  const std::string title = "bad" + std::string(294, '.') + "\u4e2d";
  // The third text has 14998 bytes before its last character. One more byte would fit, but the
  // character has three, so it is dropped whole.
  for (const std::string& written : {dots + "good", dots + "bad", dots + "........\u4e2d"}) {
    EXPECT_EQ(write_all({text(written.c_str())}), 0);
  }
  EXPECT_EQ(write_all({text("good", title.c_str())}), 0);
  pass(milliseconds(10));
  EXPECT_EQ(verdicts(),
            (Verdicts{"Ann: 0 " + dots + "good (100)", "Ann: 2 " + dots + "*** (100007)",
                      "Ann: 0 " + dots + "........ (100)", "Ann: 1 good (100007)"}));
}

// An engine that can't judge lets nothing through: even "good" is masked, and the verdict carries
// error 2.
TEST_F(MultiText, IsDirtyWhenItCannotBeJudged) {
  use_vocabulary("");
  EXPECT_EQ(write_all({text("good", "title")}), 0);
  pass(milliseconds(500));
  EXPECT_EQ(verdicts(), Verdicts{"Ann: 2 **** (0) error 2"});
  // The tests that follow need the usual words again.
  use_vocabulary(kVocabulary);
}

// An empty text is clean in any encoding, also in one that doesn't exist.
TEST_F(MultiText, IsDirtyWhenItsTitleOrIntroductionCannotBeJudged) {
  EXPECT_EQ(write_all({text(""), text("", "title"), text("", "", "introduction")}), 0);
  // Switched while the input waits, so the local check meets a code that names no encoding. The
  // first item has nothing to judge and stays 0. The others have a title or an introduction that
  // can't be judged, so they count as dirty.
  configure([](UicConfig& config) { config.user_input_code_ = 3; });
  pass(milliseconds(500));
  EXPECT_EQ(verdicts(), Verdicts{"Ann: 0  (100) 1  (0) 1  (0) error 2"});
}

}  // namespace
}  // namespace kyt_sdk_impl
